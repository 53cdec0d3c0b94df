import { expect, it } from 'vitest';
import { blockedFoldersMessage } from './blockedFoldersMessage.ts';
import { checkRegistration } from './registration.ts';

it.each([
  { registered: ['/Media'], chosen: ['/Media/Card1'], blocked: ['/Media/Card1 in /Media'] },
  { registered: ['/Media', '/Media/A'], chosen: ['/Media/A/B'], blocked: ['/Media/A/B in /Media/A'] },
  { chosen: ['/Shoot/Day1', '/Shoot'], allowed: ['/Shoot'], blocked: ['/Shoot/Day1 in /Shoot'] },
  { registered: ['/Shoot/Day1/Cam'], chosen: ['/Shoot/Day1'], allowed: ['/Shoot/Day1'] },
  { registered: ['/Media'], chosen: ['/Media2', '/media/Card1'], allowed: ['/Media2', '/media/Card1'] },
  { registered: ['C:\\'], chosen: ['C:\\Clips', 'D:\\'], allowed: ['D:\\'], blocked: ['C:\\Clips in C:\\'] },
  { registered: ['/'], chosen: ['/Volumes/CARD'], allowed: ['/Volumes/CARD'] },
  { registered: ['/Media'], chosen: ['/Media/', '/X', '/X/'], allowed: ['/X'] },
])(
  'of $chosen beside $registered, $allowed are added',
  ({ registered = [], chosen, allowed = [], blocked = [] }) => {
    const result = checkRegistration(chosen, registered);
    expect(result.allowed).toEqual(allowed);
    expect(result.blocked.map(({ folder, ancestor }) => `${folder} in ${ancestor}`)).toEqual(blocked);
  },
);

it('names the folders that can not be added', () => {
  const blocked = [
    { folder: '/a/b', ancestor: '/a' },
    { folder: '/a/c', ancestor: '/a' },
  ];
  expect(blockedFoldersMessage(blocked, { areOthersAdded: true, pageLanguage: 'en' })).toBe(
    `Folders that are already covered by a registered parent folder cannot be added.
Use the tree view to browse them from the parent folder.

Other selected folders will still be added.

/a/b
  parent: /a

/a/c
  parent: /a`,
  );
});
