import { execFileSync } from 'node:child_process';
import { EventEmitter } from 'node:events';
import type { Display, Point, Rectangle } from 'electron';
import { hasDisplay } from './display.ts';

class LocalScreen extends EventEmitter {
  #displays: Display[] | undefined;

  getAllDisplays(): Display[] {
    this.#displays ??= findDisplays();
    return this.#displays;
  }

  getPrimaryDisplay(): Display {
    return this.getAllDisplays()[0] ?? displayAt(0, HEADLESS);
  }

  getDisplayNearestPoint({ x, y }: Point): Display {
    return this.getDisplayMatching({ x, y, width: 0, height: 0 });
  }

  /** The display that holds the centre of the rectangle, or else lies nearest to it. */
  getDisplayMatching(rectangle: Rectangle): Display {
    const distance = ({ bounds }: Display) => {
      const beyond = (start: number, length: number, at: number) =>
        Math.max(start - at, 0, at - start - length);
      const [x, y] = [rectangle.x + rectangle.width / 2, rectangle.y + rectangle.height / 2];
      return Math.hypot(beyond(bounds.x, bounds.width, x), beyond(bounds.y, bounds.height, y));
    };
    return this.getAllDisplays().reduce((nearest, one) =>
      distance(one) < distance(nearest) ? one : nearest,
    );
  }

  /** A page has found a screen of another size than before: the displays are looked up anew. */
  noticeChange({ width, height }: { width: number; height: number }): void {
    if (
      !hasDisplay ||
      this.getAllDisplays().some(({ size }) => size.width === width && size.height === height)
    )
      return;
    this.#displays = findDisplays();
    this.emit('display-metrics-changed', {}, this.getPrimaryDisplay(), ['bounds', 'workArea']);
  }
}

const HEADLESS: Rectangle = { x: 0, y: 0, width: 1920, height: 1200 };

/** Windows need the displays before the browser can report them. The primary one comes first. */
function findDisplays(): Display[] {
  if (!hasDisplay || process.platform === 'darwin') return [displayAt(0, HEADLESS)];
  try {
    const found = execFileSync('xrandr', ['--listactivemonitors'], { encoding: 'utf8', stdio: 'pipe' });
    const monitors = [...found.matchAll(/^ *\d+: \+(\*?)\S* (\d+)\/\d+x(\d+)\/\d+\+(-?\d+)\+(-?\d+)/gm)];
    monitors.sort(([, one], [, other]) => Number(other === '*') - Number(one === '*'));
    const displays = monitors.map(([, , width, height, x, y], id) =>
      displayAt(id, { x: Number(x), y: Number(y), width: Number(width), height: Number(height) }),
    );
    return displays.length > 0 ? displays : [displayAt(0, HEADLESS)];
  } catch {
    return [displayAt(0, HEADLESS)];
  }
}

function displayAt(id: number, bounds: Rectangle): Display {
  const size = { width: bounds.width, height: bounds.height };
  return {
    id,
    label: `Display ${id + 1}`,
    bounds,
    size,
    workArea: bounds,
    workAreaSize: size,
    scaleFactor: 1,
    rotation: 0,
    nativeOrigin: { x: bounds.x, y: bounds.y },
    internal: false,
    detected: true,
    monochrome: false,
    colorDepth: 24,
    colorSpace: '',
    depthPerComponent: 8,
    displayFrequency: 60,
    maximumCursorSize: { width: 64, height: 64 },
    accelerometerSupport: 'unknown',
    touchSupport: 'unknown',
  };
}

export const screen = new LocalScreen().setMaxListeners(0);
