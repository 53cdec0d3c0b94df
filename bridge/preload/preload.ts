// Runs in every page before the page's own scripts and gives it `vexaAPI`, made from the contract.
import { contextBridge, type IpcRendererEvent, ipcRenderer } from 'electron';
import { contract, type MethodName } from '../contract/index.ts';

type Shape = (...values: unknown[]) => unknown[];
type Callback = (...received: unknown[]) => void;

function subscribe(channel: string, shape: Shape, callback: Callback): () => void {
  const listener = (_event: IpcRendererEvent, ...pushed: unknown[]) => callback(...shape(...pushed));
  ipcRenderer.on(channel, listener);
  return () => void ipcRenderer.off(channel, listener);
}

function methodFor(name: MethodName) {
  const { kind, channel } = contract[name];
  const shape = contract[name].shape as Shape;
  switch (kind) {
    case 'request':
      return (...given: unknown[]) => ipcRenderer.invoke(channel, ...shape(...given));
    case 'notice':
      return (...given: unknown[]) => ipcRenderer.send(channel, ...shape(...given));
    case 'event':
      return (callback: Callback) => subscribe(channel, shape, callback);
  }
}

const names = Object.keys(contract) as MethodName[];
contextBridge.exposeInMainWorld('vexaAPI', Object.fromEntries(names.map((name) => [name, methodFor(name)])));
