/** For tests of what stands on a window's store. */
export { exampleFile, exampleWindow } from '../../windows/state/testing/exampleWindow.ts';
