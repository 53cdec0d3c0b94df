import { EventEmitter } from 'node:events';
import type { NativeTheme } from 'electron';

type Theme = Pick<NativeTheme, 'themeSource' | 'shouldUseDarkColors'>;

class LocalTheme extends EventEmitter implements Theme {
  #source: Theme['themeSource'] = 'system';

  get themeSource() {
    return this.#source;
  }

  set themeSource(source) {
    const wasDark = this.shouldUseDarkColors;
    this.#source = source;
    if (wasDark !== this.shouldUseDarkColors) this.emit('updated');
  }

  get shouldUseDarkColors() {
    return this.#source === 'system' ? isSystemDark : this.#source === 'dark';
  }
}

/** Desktops publish their theme in many ways; this one is common to those based on GTK. */
const isSystemDark = /dark/i.test(process.env.GTK_THEME ?? '');

export const nativeTheme = new LocalTheme().setMaxListeners(0);
