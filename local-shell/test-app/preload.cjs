const { contextBridge, ipcRenderer, webUtils } = require('electron');

contextBridge.exposeInMainWorld('bridge', {
  ask: (channel, ...sent) => ipcRenderer.invoke(channel, ...sent),
  send: (channel, ...sent) => ipcRenderer.send(channel, ...sent),
  on: (channel, react) => void ipcRenderer.on(channel, (_message, ...values) => react(...values)),
  pathOf: (file) => webUtils.getPathForFile(file),
});
