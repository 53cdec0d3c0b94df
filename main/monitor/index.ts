/**
 * A log of how our processes begin and end, and of what they take of the computer. Recording an event never fails, so
 * any code may do it.
 */
export { logMarks } from './marksLog.ts';
export { recordProcessMonitorEvent } from './processLog.ts';
export { startProcessUsageWatch, stopProcessUsageWatch } from './usageWatch.ts';
