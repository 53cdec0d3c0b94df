/** Talks to the helper programs that exist on macOS only: one for CloudKit, one for Apple Intelligence. */
export { HelperBridge } from './helperBridge.ts';
export { isMacOSTahoeOrLater, macSystem, setMacSystem } from './macSystem.ts';
