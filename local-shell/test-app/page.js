// Sent at once: by now the preload must have run.
window.pushed = [];
window.bridge.on('pushed', (value) => window.pushed.push(value));
window.bridge.send('page-script-ran');
