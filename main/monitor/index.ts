/**
 * Logs of how our processes begin and end and what they take of the computer, of marks that have moved, and of what has
 * gone wrong. Recording an event never fails, so any code may do it.
 */
export { keepErrors } from './errorLog.ts';
export { logMarks } from './marksLog.ts';
export { recordProcessMonitorEvent } from './processLog.ts';
export { startProcessUsageWatch, stopProcessUsageWatch } from './usageWatch.ts';
