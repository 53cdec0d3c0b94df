import { expect, it } from 'vitest';
import { useFileStore } from './fileStore.ts';

const { getState } = useFileStore;

it('reports a retry only when the scan that ended was its own, and went well', () => {
  const warning = {
    phase: 'delta' as const,
    issueCount: 1,
    deletedFilesSkipped: true,
    samplePaths: [],
    message: '',
  };
  for (const folder of ['/v/Card1', '/v/Card2', '/v/Card3/']) getState().addPendingRecovery(folder);

  getState().resolvePendingRecoveries(['/v/Other']);
  expect(getState().recoveryMessage).toBeNull();

  getState().addScanWarning({ ...warning, folderPath: '/v/Card2' });
  getState().resolvePendingRecoveries(['/v/Card1', '/v/Card2']);
  expect(getState().recoveryMessage).toBe('Card1 のスキャン復旧が完了しました');
  expect(getState().pendingRecoveryFolders).toEqual(['/v/Card3/']);

  getState().resolvePendingRecoveries([]);
  expect(getState().recoveryMessage).toBe('/v/Card3/ のスキャン復旧が完了しました');
});
