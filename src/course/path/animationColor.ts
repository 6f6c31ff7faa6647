/** Theme colours pass through here on their way to animations on the interface thread. */
export const animationColor = <Color>(color: Color): Color => color
