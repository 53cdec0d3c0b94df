import { expect, it } from 'vitest';
import type { ScanWarning } from '../../../common/library/scan.ts';
import { useFileStore } from '../../state/index.ts';
import { exampleWindow } from '../../state/testing/exampleWindow.ts';
import { retryScan } from './ScanRecoveryBanner.tsx';

const { getState } = useFileStore;

it('scans the folder of the warning again, and reports its recovery only when that scan has ended', () => {
  const { requests } = exampleWindow();
  const warning: ScanWarning = {
    folderPath: '/v/Card',
    phase: 'full',
    issueCount: 1,
    deletedFilesSkipped: false,
    samplePaths: [],
    message: '',
  };
  getState().addScanWarning(warning);
  retryScan(warning, 'delta');
  expect(requests).toEqual([['scanFoldersDelta', ['/v/Card']]]);
  expect(getState()).toMatchObject({ scanWarnings: [], isScanning: true });

  getState().resolvePendingRecoveries(['/v/Other']);
  expect(getState().recoveryMessage).toBeNull();
  getState().resolvePendingRecoveries(['/v/Card']);
  expect(getState().recoveryMessage).toContain('Card');
});
