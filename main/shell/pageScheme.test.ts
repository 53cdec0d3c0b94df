/*
 * Asks the page scheme for real files in a temporary folder, and for files beside it that must
 * stay out of reach.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { describe, expect, it } from 'vitest';
import { makeTemporaryFolder } from '../../common/testing/temporaryFolder.ts';
import { answerPageRequest } from './pageScheme.ts';

const parent = makeTemporaryFolder();
const folder = path.join(parent, 'windows');
mkdirSync(path.join(folder, 'assets'), { recursive: true });
// This name begins with the folder's own, so comparing paths without the closing separator would
// let it through.
mkdirSync(`${folder}-secret`);
// The files outside end in .json, a type that is served, so the type check can't be what refuses
// them.
for (const file of ['secret.json', 'windows-secret/a.json', 'windows/main.html', 'windows/assets/main.js'])
  writeFileSync(path.join(parent, file), file);

describe('our page scheme', () => {
  it.each([
    ['main.html?file=%2Fa.nef', 'text/html; charset=utf-8'],
    ['assets/main.js', 'text/javascript'],
  ])('serves %s', async (page, type) => {
    const answer = await answerPageRequest(folder, `kivoma-app://app/${page}`);
    expect(answer.status).toBe(200);
    expect(answer.headers.get('content-type')).toBe(type);
    expect(answer.headers.get('content-security-policy')).toContain("default-src 'none'");
  });

  // "assets" and the empty page fail for want of a known extension.
  it.each([
    'missing.html',
    'assets',
    '',
    '..%2Fsecret.json',
    '..%2Fwindows-secret%2Fa.json',
    '%2E%2E%2Fsecret.json',
    '..\\secret.json',
    '%00main.html',
  ])('has no "%s"', async (page) => {
    expect((await answerPageRequest(folder, `kivoma-app://app/${page}`)).status).toBe(404);
  });
});
