import { vi } from 'vitest';
import {
  contract,
  type EventName,
  type PushedWith,
  type RequestName,
  type VexaApi,
} from '../../../bridge/contract/index.ts';
import type { FileEntry } from '../../../common/library/mediaFile.ts';
import { closingState } from '../closing.ts';

type AnswerOf<Name extends RequestName> = Awaited<ReturnType<VexaApi[Name]>>;
type Answers = { [Name in RequestName]?: (...sent: never[]) => AnswerOf<Name> | Promise<AnswerOf<Name>> };
type Listener = (...received: unknown[]) => void;

/** A page without a screen, for tests. A request without an answer stays open for ever. */
export function exampleWindow(answers: Answers = {}, { address = 'kivoma-app://app/main.html' } = {}) {
  const listeners = new Map<string, Set<Listener>>();
  const requests: [name: string, ...sent: unknown[]][] = [];
  const methodOf = (name: string) => {
    if (name.startsWith('on'))
      return (listener: Listener) => {
        const all = listeners.get(name) ?? new Set();
        listeners.set(name, all.add(listener));
        return () => all.delete(listener);
      };
    const answer = (answers[name as RequestName] ??
      (name === 'previewCloseCompanion' ? () => true : undefined)) as
      | ((...sent: unknown[]) => unknown)
      | undefined;
    return async (...sent: unknown[]) => {
      requests.push([name, ...sent]);
      return answer ? answer(...sent) : new Promise(() => {});
    };
  };

  const page = Object.assign(new EventTarget(), {
    vexaAPI: Object.fromEntries(Object.keys(contract).map((name) => [name, methodOf(name)])),
  });
  vi.stubGlobal('window', page);
  vi.stubGlobal('localStorage', { getItem: () => null, setItem() {} });
  closingState.setState('open', true);
  vi.stubGlobal('location', new URL(address));
  return {
    page,
    requests,
    /** The main process pushes an event. */
    push<Name extends EventName>(name: Name, ...pushed: PushedWith<Name>) {
      const shape = contract[name].shape as (...values: unknown[]) => unknown[];
      for (const listener of listeners.get(name) ?? []) listener(...shape(...pushed));
    },
  };
}

export function exampleFile(filePath: string, values: Partial<FileEntry> = {}): FileEntry {
  const fileName = filePath.split(/[/\\]/).at(-1) ?? '';
  return {
    filePath,
    fileName,
    fileSize: 1,
    mtime: 1,
    extension: '.nef',
    codecType: 'NEF',
    mediaType: 'still',
    ...values,
  };
}
