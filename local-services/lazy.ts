/** Makes a value when it is first asked for. Every test file starts the services, and few need all of them. */
export function lazy<T>(make: () => T): () => T {
  let made: { value: T } | undefined
  return () => (made ??= { value: make() }).value
}
