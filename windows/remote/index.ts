/** The desktop's controls of the server for phones. */
export { RemoteWebButton } from './RemoteWebButton.tsx';
