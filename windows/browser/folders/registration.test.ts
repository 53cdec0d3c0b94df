import { expect, it } from 'vitest';
import { buildBlockedFolderRegistrationMessage } from './blockedFoldersMessage.ts';
import { checkFolderRegistrationCandidates } from './registration.ts';

it.each([
  { registered: ['/Media'], chosen: ['/Media/Card1'], blockedFolders: ['/Media/Card1 in /Media'] },
  { registered: ['/Media', '/Media/A'], chosen: ['/Media/A/B'], blockedFolders: ['/Media/A/B in /Media/A'] },
  {
    chosen: ['/Shoot/Day1', '/Shoot'],
    allowedFolders: ['/Shoot'],
    blockedFolders: ['/Shoot/Day1 in /Shoot'],
  },
  { registered: ['/Shoot/Day1/Cam'], chosen: ['/Shoot/Day1'], allowedFolders: ['/Shoot/Day1'] },
  {
    registered: ['/Media'],
    chosen: ['/Media2', '/media/Card1'],
    allowedFolders: ['/Media2', '/media/Card1'],
  },
  {
    registered: ['C:\\'],
    chosen: ['C:\\Clips', 'D:\\'],
    allowedFolders: ['D:\\'],
    blockedFolders: ['C:\\Clips in C:\\'],
  },
  {
    registered: ['C:\\Photos', '\\\\NAS\\Media'],
    chosen: ['c:\\photos', 'c:\\photos\\May', '\\\\nas\\media\\May', 'C:\\Photos2'],
    allowedFolders: ['C:\\Photos2'],
    blockedFolders: ['c:\\photos\\May in C:\\Photos', '\\\\nas\\media\\May in \\\\NAS\\Media'],
  },
  {
    registered: ['C:\\Users\\Ann'],
    chosen: ['C:\\Users\\Ann\\AppData\\Roaming\\Tethering'],
    allowedFolders: ['C:\\Users\\Ann\\AppData\\Roaming\\Tethering'],
  },
  { registered: ['/'], chosen: ['/Volumes/CARD'], allowedFolders: ['/Volumes/CARD'] },
  { registered: ['/Media'], chosen: ['/Media/', '/X', '/X/'], allowedFolders: ['/X'] },
])(
  'of $chosen beside $registered, $allowed are added',
  ({ registered = [], chosen, allowedFolders = [], blockedFolders = [] }) => {
    const result = checkFolderRegistrationCandidates(chosen, registered);
    expect(result.allowedFolders).toEqual(allowedFolders);
    expect(result.blockedFolders.map(({ folder, ancestor }) => `${folder} in ${ancestor}`)).toEqual(
      blockedFolders,
    );
  },
);

it('names the folders that can not be added', () => {
  const blockedFolders = [
    { folder: '/a/b', ancestor: '/a' },
    { folder: '/a/c', ancestor: '/a' },
  ];
  expect(
    buildBlockedFolderRegistrationMessage(blockedFolders, { areOthersAdded: true, pageLanguage: 'en' }),
  ).toBe(
    `Folders that are already covered by a registered parent folder cannot be added.
Use the tree view to browse them from the parent folder.

Other selected folders will still be added.

/a/b
  parent: /a

/a/c
  parent: /a`,
  );
});
