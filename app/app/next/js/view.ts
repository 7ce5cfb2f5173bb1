/** The contract between the shell and the views that it mounts into its main area. */

export interface ViewContext {
  /** The route's parameters; none on a refresh, and on going back or forward. */
  params: Record<string, string>;
  navigate(view: string, params?: Record<string, string>): void;
  /** Has whichever view is mounted by then mounted afresh, as soon as that disturbs nobody. */
  refresh?(): void;
  /** Set by a view that mounts another one inside its own area. */
  embedded?: boolean;
}

export interface ViewHandle {
  /** Releases all that the view holds outside its own content. */
  unmount?(): void;
  /** Whether mounting it afresh now would throw away what the user is doing. */
  isBusy?(): boolean;
}

export interface ViewModule {
  /** Builds the view in the empty `host` at once; what it loads may follow later. */
  mount(host: HTMLElement, ctx: ViewContext): ViewHandle;
}
