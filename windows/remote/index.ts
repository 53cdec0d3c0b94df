/**
 * The desktop's controls of the server for phones, which runs in `main/remote`. Each box of the panel loads and saves
 * its own settings. A stored password never reaches the page.
 */
export { RemoteWebButton } from './RemoteWebButton.tsx';
