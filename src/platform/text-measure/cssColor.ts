/** Platform colour numbers hold alpha, red, green and blue, a byte each. */
export function cssColor(color: number): string {
  const byte = (shift: number) => (color >>> shift) & 0xff
  return `rgba(${byte(16)}, ${byte(8)}, ${byte(0)}, ${byte(24) / 255})`
}
