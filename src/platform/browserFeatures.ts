// Browsers from before 2024 lack these, among them the last ones for Windows 7 and for iPhones that end
// at iOS 16. For still older ones the page itself has a sentence.

Promise.withResolvers ??= <T>() => {
  const resolvers = {} as PromiseWithResolvers<T>
  resolvers.promise = new Promise<T>((resolve, reject) => {
    Object.assign(resolvers, { resolve, reject })
  })
  return resolvers
}

AbortSignal.any ??= (signals) => {
  const any = new AbortController()
  for (const source of signals) {
    const abort = () => any.abort(source.reason)
    if (source.aborted) abort()
    else source.addEventListener('abort', abort, { once: true, signal: any.signal })
  }
  return any.signal
}

// Where it is missing, so is `content-visibility`: what has a box is displayed.
Element.prototype.checkVisibility ??= function (options) {
  if (this.getClientRects().length === 0) return false
  return !options?.visibilityProperty || getComputedStyle(this).visibility === 'visible'
}

// For the router, which moves its pages with it.
Array.prototype.toSpliced ??= function (...change: [number, number, ...unknown[]]) {
  const changed = [...this]
  changed.splice(...change)
  return changed
}
