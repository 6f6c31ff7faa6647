/** A phone's view hands its listeners an event, with what it has to say inside. */
export type WithNativeEvents<Props> = {
  [Name in keyof Props]: NonNullable<Props[Name]> extends (payload: infer Payload) => void
    ? ((event: { nativeEvent: Payload }) => void) | undefined
    : Props[Name]
}

export function unwrapped<Payload>(listener: ((payload: Payload) => void) | undefined) {
  return listener && ((event: { nativeEvent: Payload }) => listener(event.nativeEvent))
}
