/** Presses keys as `Mod+Shift+q`. Answers whether the page was kept from using them itself. */
export function press(keys: string, { type = 'keydown', repeat = false, code = '' } = {}): boolean {
  const key = keys.endsWith('+') ? '+' : (keys.split('+').at(-1) ?? '');
  const event = Object.assign(new Event(type, { cancelable: true }), {
    key: key === 'Space' ? ' ' : key,
    code: code || `Key${key.toUpperCase()}`,
    repeat,
    metaKey: keys.includes('Mod+'),
    ctrlKey: keys.includes('Ctrl+'),
    altKey: keys.includes('Alt+'),
    shiftKey: keys.includes('Shift+'),
  });
  window.dispatchEvent(event);
  return event.defaultPrevented;
}
