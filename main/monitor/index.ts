export { type ProcessScope, recordProcessMonitorEvent } from './processLog.ts';
export { startProcessUsageWatch, stopProcessUsageWatch } from './usageWatch.ts';
