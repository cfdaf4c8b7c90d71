/** Acts whenever the user moves the view of a scene, with a finger, a mouse or its wheel. */
export function whenMovedByHand(scene: HTMLElement, action: () => void): void {
  scene.addEventListener('pointermove', ({ buttons }) => buttons && action())
  scene.addEventListener('wheel', action, { passive: true })
}
