/** An application that the user opens files with. */
export interface ExternalApp {
  /** What menus show. */
  name: string;
  /** The application bundle on macOS, the executable elsewhere. */
  path: string;
}
