/** A log of how our processes begin and end, and of what they take of the computer. */
export { recordProcessMonitorEvent } from './processLog.ts';
export { startProcessUsageWatch, stopProcessUsageWatch } from './usageWatch.ts';
