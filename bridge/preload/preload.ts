import { contextBridge, ipcRenderer } from 'electron';
import { type InPage, vexaApi } from './vexaApi.ts';

/** In the local shell this script runs in the page's own world already. */
const inPage: InPage = (run, given) =>
  contextBridge.executeInMainWorld
    ? contextBridge.executeInMainWorld({ func: run, args: [given] })
    : run(given);

contextBridge.exposeInMainWorld('vexaAPI', vexaApi(ipcRenderer, inPage));
