/** The contract between the shell and the views that it mounts into its main area. */

export interface ViewContext {
  /** The route's parameters; none on a refresh, and on going back or forward. */
  params: Record<string, string>;
  navigate(view: string, params?: Record<string, string>): void;
  /** Reports that stored data has changed. The shell refreshes whichever view is mounted by then. */
  refresh?(): void;
  /** Set by a view that mounts another one inside its own area. */
  embedded?: boolean;
}

export interface ViewHandle {
  /** Releases all that the view holds outside its own content. */
  unmount?(): void;
  /**
   * Shows changed stored data in place. It may be called at any moment, so it must keep what the
   * user is doing. A view without it is remounted instead, once the user is idle.
   */
  reload?(): void;
  /** Whether a remount would throw away the user's work now. Not asked of a view with `reload`. */
  isBusy?(): boolean;
}

export interface ViewModule {
  /** Builds the view in the empty `host` at once; what it loads may follow later. */
  mount(host: HTMLElement, ctx: ViewContext): ViewHandle;
}
