import { expect, it } from 'vitest';
import type { Page } from '../../bridge/main/index.ts';
import type { PixelTicket } from '../../common/decoding/pixelTicket.ts';
import { answerPixelRequest } from './pixelRequest.ts';
import { offerPixels, reservePixels, takePixels } from './tickets.ts';

const pageOf = (id: number, isDestroyed = () => false): Page => ({
  id,
  kind: 'main',
  isDestroyed,
  send() {},
});
const page = pageOf(1);

const ask = ({ token }: PixelTicket, options?: RequestInit) =>
  answerPixelRequest(new Request(`kivoma-video://media/pixels-${token}`, options));
const post = (ticket: PixelTicket, ...bytes: number[]) =>
  ask(ticket, { method: 'POST', body: Uint8Array.from(bytes) });

it('serves offered bytes once, and only while their window is there', async () => {
  const ticket = offerPixels(page, Uint8Array.of(9, 1, 2, 3).subarray(1));
  expect((await post(ticket, 0))?.status).toBe(404);
  expect(await (await ask(ticket))?.bytes()).toEqual(Uint8Array.of(1, 2, 3));
  expect((await ask(ticket))?.status).toBe(404);
  expect(
    (
      await ask(
        offerPixels(
          pageOf(2, () => true),
          Uint8Array.of(1),
        ),
      )
    )?.status,
  ).toBe(404);
});

it('gives sent bytes to the window that sent them, once', async () => {
  const ticket = reservePixels(page, 3);
  await post(ticket, 1, 2);
  await post(ticket, 3);
  expect(() => takePixels(pageOf(2), ticket)).toThrow();
  expect(takePixels(page, ticket)).toEqual(Uint8Array.of(1, 2, 3));
  expect(() => takePixels(page, ticket)).toThrow();
});

it.each([[[1]], [[1, 2, 3]]])('does not take %o for two bytes', async (bytes) => {
  const ticket = reservePixels(page, 2);
  await post(ticket, ...bytes);
  expect(() => takePixels(page, ticket)).toThrow();
});
