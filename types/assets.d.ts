/**
 * Lets TypeScript accept imports of files that aren't code. A stylesheet gets no declared shape,
 * so whatever is imported from it is `any`; the other extensions default-export a number. These
 * are types only and produce nothing at runtime.
 */
declare module '*.css'
declare module '*.png' {
  const asset: number
  export default asset
}
declare module '*.svg' {
  const asset: number
  export default asset
}
declare module '*.webp' {
  const asset: number
  export default asset
}
declare module '*.ttf' {
  const asset: number
  export default asset
}
declare module '*.woff2' {
  const asset: number
  export default asset
}
declare module '*.riv' {
  const asset: number
  export default asset
}
declare module '*.wasm' {
  const asset: number
  export default asset
}
declare module '*.wav' {
  const asset: number
  export default asset
}
declare module '*.mp4' {
  const asset: number
  export default asset
}
declare module '*.jpg' {
  const asset: number
  export default asset
}
