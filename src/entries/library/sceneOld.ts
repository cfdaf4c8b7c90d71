/**
 * `library/sceneOld.js`: the same in the form that frameworks 2.1 to 2.6 still carry of an earlier one. A page loads one
 * of the two.
 */
document.documentElement.dataset['graph'] = 'old'
// Not before: the scene reads its form when it is fetched.
await import('./scene.ts')
