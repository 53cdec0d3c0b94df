import { getSetting, setSetting } from '../store/index.ts';

const ENABLED = 'lightroomEnabled';
const API_KEY = 'lightroomApiKey';

export const isEnabled = () => getSetting(ENABLED) === 'true';
export const setEnabled = (enabled: boolean) => setSetting(ENABLED, enabled ? 'true' : 'false');

/** Empty when there is none. It is no secret: it names the client, in addresses too. */
export const getApiKey = () => getSetting(API_KEY) ?? '';
export const setApiKey = (apiKey: string) => setSetting(API_KEY, apiKey);

export function requireApiKey(): string {
  const apiKey = getApiKey();
  if (!apiKey) throw new Error('Adobe API Key not configured');
  return apiKey;
}
