/** Settings for all tests and benchmarks that run in Chromium. */

/** Returns the options that start the Chromium that `npm test` has found, without its background requests. */
export function chromiumOptions() {
  return {
    executablePath: process.env['CHROMIUM'] ?? '/usr/bin/chromium',
    args: [
      '--disable-background-networking',
      '--disable-component-update',
      '--disable-sync',
      '--disable-quic',
      '--no-first-run',
      '--enable-unsafe-swiftshader',
    ],
  }
}

/**
 * The packages that pages import. Vite prepares them before the first page. If it found one only while a page runs, it
 * would reload the page, and the test would fail.
 */
export const packagesToPrebundle = [
  'camera-controls',
  'dompurify',
  'idb',
  'leaflet',
  'sql.js',
  'three',
  'three-mesh-bvh',
  'three/examples/jsm/controls/TrackballControls.js',
  'three/examples/jsm/controls/TransformControls.js',
  'three/examples/jsm/lines/LineMaterial.js',
  'three/examples/jsm/lines/LineSegments2.js',
  'three/examples/jsm/lines/LineSegmentsGeometry.js',
  'three/examples/jsm/loaders/FBXLoader.js',
  'three/examples/jsm/loaders/FontLoader.js',
  'three/src/extras/Earcut.js',
]
