// Phones for tests: a Chromium of their own, a small screen, and fingers.
import { chromium, type Locator, type Page } from 'playwright-core';
import type { Point } from '../../common/edit/matrix.ts';
import type { DesktopMessage, PhoneMessage } from '../../common/remote/messages.ts';
import { installedChromium } from '../../local-shell/chromium.ts';
import { centreOf } from './viewer.ts';

export const hasPhoneBrowser = installedChromium() !== undefined;

export type Phones = Awaited<ReturnType<typeof launchPhones>>;
export type Phone = Awaited<ReturnType<typeof phoneOf>>;

export async function launchPhones() {
  const browser = await chromium.launch({ executablePath: installedChromium() });
  return {
    /** Each phone has cookies and preferences of its own. `prepare` runs before the page is loaded. */
    async open(url: string, prepare?: (page: Page) => Promise<unknown>): Promise<Phone> {
      const viewport = { width: 390, height: 844 };
      const page = await browser.newPage({ viewport, deviceScaleFactor: 2, hasTouch: true, isMobile: true });
      const phone = await phoneOf(page);
      await prepare?.(page);
      await page.goto(url);
      return phone;
    },
    [Symbol.asyncDispose]: () => browser.close(),
  };
}

async function phoneOf(page: Page) {
  const input = await page.context().newCDPSession(page);
  const sent: PhoneMessage[] = [];
  const errors: Error[] = [];
  const received: DesktopMessage[] = [];
  page.on('websocket', (socket) => {
    socket.on('framesent', ({ payload }) => sent.push(JSON.parse(String(payload))));
    socket.on('framereceived', ({ payload }) => {
      if (typeof payload === 'string') received.push(JSON.parse(payload));
    });
  });
  page.on('pageerror', (error) => errors.push(error));
  page.on('dialog', (question) => question.accept());

  // The events carry times of their own, so that a gesture is as quick on a busy machine as on an idle one.
  let time = 0;
  async function touch(
    type: 'touchStart' | 'touchMove' | 'touchEnd',
    ...touchPoints: Point[]
  ): Promise<void> {
    time = type === 'touchStart' ? Math.max(time, Date.now()) : time + 40;
    await input.send('Input.dispatchTouchEvent', { type, touchPoints, timestamp: time / 1000 });
  }

  async function stroke(start: Point, ...points: Point[]): Promise<void> {
    await touch('touchStart', start);
    for (const point of points) await touch('touchMove', point);
    // A finger that leaves while it moves flings, and the browser takes the next tap for stopping that.
    time += 150;
    await touch('touchEnd');
  }

  return {
    page,
    /** What the phone has sent on the socket. */
    sent,
    received,
    touch,
    stroke,
    /** From the middle of an element, once that takes touches. */
    async drag(from: Locator, dx: number, dy: number): Promise<void> {
      await from.and(page.locator(':not([inert] *)')).waitFor();
      const { x, y } = await centreOf(from);
      await stroke(
        { x, y },
        ...[0.25, 0.5, 0.75, 1].map((share) => ({ x: x + share * dx, y: y + share * dy })),
      );
    },
    button: (name: string) => page.getByRole('button', { name, exact: true }),
    card: (name: string) => page.locator('.card', { hasText: name }),
    /** The large picture of the file, which is there once it is shown. */
    picture: (name: string) => page.getByRole('img', { name, exact: true }),
    statusLine: () => page.locator('#currentName').textContent(),
    /** Fails when the page has thrown anything. */
    async [Symbol.asyncDispose]() {
      await page.close();
      if (errors[0]) throw errors[0];
    },
  };
}
