/**
 * The form of the workbench's examples. Each `x.example.ts` beside a component exports one as its default. The
 * workbench shows it at an address such as `workbench.html?framework=2.4&example=components/forms/button`.
 */

export interface Example {
  title: string
  /** Fills the example's page once, when it is opened. The container is the body of the page. */
  show(container: HTMLElement, bench: Bench): void | Promise<void>
}

export interface Bench {
  /** Prints a line below the example, such as the arguments of a callback or the name of an event. */
  print(...values: unknown[]): void
}
