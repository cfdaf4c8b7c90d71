/**
 * What the workbench shows of a component. A file `x.example.ts` beside the component exports one of these as its
 * default, and the workbench finds it there: `workbench.html?framework=2.4&example=components/forms/button`.
 */
export interface Example {
  title: string
  /**
   * Fills the example's page, as an organisation's own script would. Called once, when the page is opened. The container
   * is the page's body: it fills the window, and may get a page container.
   */
  show(container: HTMLElement, bench: Bench): void | Promise<void>
}

export interface Bench {
  /** Prints a line below the example: what a callback has received, or which event was raised. */
  print(...values: unknown[]): void
}
