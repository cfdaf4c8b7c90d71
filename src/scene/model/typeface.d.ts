/**
 * Types imports ending in `?typeface` as font data for three.js.
 */
declare module '*?typeface' {
  const typeface: import('three/examples/jsm/loaders/FontLoader.js').FontData
  export default typeface
}
