const { contextBridge, ipcRenderer } = require('electron');

contextBridge.exposeInMainWorld('bridge', {
  ask: (channel, ...sent) => ipcRenderer.invoke(channel, ...sent),
  send: (channel, ...sent) => ipcRenderer.send(channel, ...sent),
  on: (channel, react) => void ipcRenderer.on(channel, (_message, ...values) => react(...values)),
});
