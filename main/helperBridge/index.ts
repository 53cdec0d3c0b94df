/**
 * Talks to the helper programs that exist on macOS only: one for CloudKit, one for Apple Intelligence. A bridge never
 * starts its helper by itself. When the helper ends, all requests that wait for it fail.
 */
export { HelperBridge } from './helperBridge.ts';
export { isMacOSTahoeOrLater, macSystem, setMacSystem } from './macSystem.ts';
