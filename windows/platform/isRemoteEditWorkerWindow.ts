/** Whether this is the hidden editor that a phone drives. */
export const isRemoteEditWorkerWindow = () =>
  new URLSearchParams(globalThis.location?.search).get('remoteWorker') === 'edit';
