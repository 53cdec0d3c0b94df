import { expect, it } from 'vitest';
import type { ScanWarning } from '../../common/library/scan.ts';
import { startDeltaScan } from './rescanFolders.ts';
import { useFileStore } from './store/fileStore.ts';
import { exampleWindow } from './testing/exampleWindow.ts';

it('takes back the warnings of folders that it scans, but not of an ejected one', () => {
  const { requests } = exampleWindow();
  const { getState } = useFileStore;
  const warning: Omit<ScanWarning, 'folderPath'> = {
    phase: 'full',
    issueCount: 1,
    deletedFilesSkipped: false,
    samplePaths: [],
    message: '',
  };
  for (const folderPath of ['/v/Back', '/v/Ejected']) getState().addScanWarning({ ...warning, folderPath });
  getState().setFilesOfflineByFolder('/v/Ejected');

  startDeltaScan(['/v/Back', '/v/Ejected']);

  expect(requests).toEqual([['scanFoldersDelta', ['/v/Back', '/v/Ejected']]]);
  expect(getState()).toMatchObject({
    scanWarnings: [{ folderPath: '/v/Ejected' }],
    pendingRecoveryFolders: ['/v/Back'],
  });
});
