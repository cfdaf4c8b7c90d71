/**
 * The script `library/sceneOld.js` for organisations' own pages: the 3D scenes as they were in framework 2.0, which
 * frameworks 2.1 to 2.6 still offer. A page loads either this script or `library/scene.js`.
 */

// `scene.ts` reads this attribute when it is imported. A static import would run before the attribute is set.
document.documentElement.dataset['graph'] = 'old'
await import('./scene.ts')
