/*
 * Checks which addresses count as our own pages, with and without a page server, and which links
 * may be handed to the system.
 */
import { describe, expect, it } from 'vitest';
import { isWebLink, ownPages } from './ownPages.ts';

describe('own pages', () => {
  // The base ends in a slash, so "app/" has to match in full and "application/" fails.
  it.each([
    ['kivoma-app://app/main.html', true],
    ['kivoma-app://app/preview.html?file=%2Fa.nef&mode=edit', true],
    ['kivoma-app://application/main.html', false],
    ['kivoma-video://media/Users/me/page.html', false],
    ['https://kivoma-app//app/main.html', false],
    ['file:///app/main.html', false],
    ['about:blank', false],
    ['', false],
  ])('%s is ours: %s', (address, ours) => {
    expect(ownPages().has(address)).toBe(ours);
  });

  it.each(['http://localhost:5173', 'http://localhost:5173/'])('come from the page server %s', (server) => {
    const pages = ownPages(server);
    expect(pages.addressOf('main.html')).toBe('http://localhost:5173/main.html');
    expect(pages.has('http://localhost:5173/main.html')).toBe(true);
    expect(pages.has('http://localhost:51730/main.html')).toBe(false);
    expect(pages.has('kivoma-app://app/main.html')).toBe(false);
  });
});

// The pattern is anchored at the start, so the https inside the javascript address doesn't count.
it.each([
  ['https://example.org/manual?page=2', true],
  ['HTTP://localhost:8080/', true],
  ['file:///etc/passwd', false],
  ['smb://server/share', false],
  ['javascript:alert(1)//https://example.org', false],
  ['mailto:someone@example.org', false],
])('the link %s may be opened: %s', (address, allowed) => {
  expect(isWebLink(address)).toBe(allowed);
});
