import { useFileStore } from '../state/index.ts';

/** Answers whether files can be sent. */
export async function loadLightroomStatus(): Promise<boolean> {
  const { enabled, connected } = await window.vexaAPI.lightroomGetStatus();
  useFileStore.setState({ lightroomEnabled: enabled, lightroomConnected: connected });
  return enabled && connected;
}
