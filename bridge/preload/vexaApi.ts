import { contract, type MethodName, type VexaApi } from '../contract/index.ts';

type Listener = (message: unknown, ...pushed: unknown[]) => void;

/** A page's end of the channels, as the desktop shell offers it. */
export interface PageChannels {
  invoke(channel: string, ...sent: unknown[]): Promise<unknown>;
  send(channel: string, ...sent: unknown[]): void;
  on(channel: string, listener: Listener): unknown;
  off(channel: string, listener: Listener): unknown;
}

/** Runs a function in the page's own world, so that what it makes there need not be copied into it. */
export type InPage = <Given, Result>(run: (given: Given) => Result, given: Given) => Result;

/** The untyped form of any method; the contract's types hold for those who call them. */
type Shape = (...values: unknown[]) => unknown[];
type Receive = (ask: (...given: unknown[]) => Promise<unknown>) => unknown;
type Callback = (...received: unknown[]) => void;

/** The object that a page reaches the main process through. */
export function vexaApi(channels: PageChannels, inPage: InPage): VexaApi {
  const api: Record<string, unknown> = {};
  for (const name of Object.keys(contract) as MethodName[]) api[name] = methodFor(name, channels, inPage);
  return api as VexaApi;
}

function methodFor(name: MethodName, channels: PageChannels, inPage: InPage) {
  const entry = contract[name];
  const { kind, channel } = entry;
  const shape = entry.shape as Shape;
  switch (kind) {
    case 'request': {
      const ask = (...given: unknown[]) => channels.invoke(channel, ...shape(...given));
      return 'receive' in entry ? inPage(entry.receive as Receive, ask) : ask;
    }
    case 'notice':
      return (...given: unknown[]) => channels.send(channel, ...shape(...given));
    case 'event':
      return (callback: Callback) => {
        // One listener for each subscription, so that its remover takes away no other, even of the same callback.
        const listener: Listener = (_message, ...pushed) => callback(...shape(...pushed));
        channels.on(channel, listener);
        return () => void channels.off(channel, listener);
      };
  }
}
