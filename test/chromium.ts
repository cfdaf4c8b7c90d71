/** How every test starts Chromium: the program that `npm test` found, kept from calling home. */
export function quietChromium() {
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

/** The packages that pages load. One that is found only while a page runs would make the page load again. */
export const packagesOfPages = [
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
