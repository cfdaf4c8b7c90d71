/**
 * The types for examples of components. `button.example.ts` exports an `Example` as its default, which the workbench
 * shows at the URL `workbench.html?framework=2.4&example=components/forms/button`.
 */

export interface Example {
  title: string
  /** Fills the example's page when it is opened. `container` is the body of the page. */
  show(container: HTMLElement, bench: Bench): void | Promise<void>
}

export interface Bench {
  /** Prints a line below the example, such as the arguments of a callback or the name of an event. */
  print(...values: unknown[]): void
}
