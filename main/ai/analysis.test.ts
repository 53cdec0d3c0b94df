import { mkdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { describe, expect, it } from 'vitest';
import { eventually, withMac } from '../helperBridge/testing/exampleMac.ts';
import { canUseStandInHelpers } from '../helperBridge/testing/standInHelpers.ts';
import {
  getAllClipAnalysis,
  getClipAnalysis,
  getTagTranslations,
  getThumbnailDir,
  getUnanalyzedWithThumbs,
  setCachedEntry,
  setSetting,
  upsertPersistedFile,
} from '../store/index.ts';
import { listed, seen } from '../store/testing/exampleRecords.ts';
import { aiBridge } from './aiBridge.ts';
import { queueForAnalysis } from './analysisQueue.ts';
import { stopAIHelper } from './lifeCycle.ts';
import { clearAnalysesOfOtherVersions } from './operations.ts';
import { searchClips } from './search/search.ts';

function addFile(filePath: string, metadata = {}, frames = 0): void {
  const hash = path.basename(filePath);
  upsertPersistedFile(listed(filePath, { codecType: filePath.endsWith('.nev') ? 'N-RAW' : 'MOV' }));
  setCachedEntry(
    seen(filePath, { hash, thumbPath: `/thumbs/${hash}_thumb`, metadata: JSON.stringify(metadata) }),
  );
  const strip = path.join(getThumbnailDir(), `${hash}_scrub`);
  mkdirSync(strip, { recursive: true });
  for (let frame = 0; frame < frames; frame++) writeFileSync(path.join(strip, `${10 + frame}.jpg`), '');
}

const sees = (about: string, data: object) => ({ command: 'analyze-image', about, data });

describe.runIf(canUseStandInHelpers)('the analysis', () => {
  const mac = withMac(stopAIHelper);
  const queueAll = () => queueForAnalysis(mac.page, getUnanalyzedWithThumbs);

  it('merges the thumbnail and ten frames, once, passes over what fails, and translates the tags', async () => {
    addFile('/photos/clip.mov', {}, 12);
    addFile('/photos/broken.mov');
    mac.helpers.follow(
      { command: 'analyze-image', about: 'broken', data: 'nonsense' },
      sees('clip.mov_thumb', { facesCount: 2, sceneTypes: ['beach', 'sky'], headBodyRatios: [0.2] }),
      sees('/10.jpg', { hasPet: true, petType: 'Dog', sceneTypes: ['sky', 'sea'], faceQualityMax: 0 }),
      sees('/11.jpg', { facesCount: 3, petType: 'Cat', headBodyRatios: [0.1] }),
      { command: 'analyze-image', about: '/12.jpg', error: 'Unreadable' },
      sees('', {}),
      { command: 'translate-keywords', data: { beach: '砂浜', sky: 7 } },
    );
    expect(queueAll()).toBe(0);
    aiBridge.start();
    expect([queueAll(), queueAll()]).toEqual([2, 2]);

    await eventually(() => expect(getTagTranslations()).toEqual({ beach: '砂浜' }));
    expect(getAllClipAnalysis()).toMatchObject([
      {
        faces_count: 3,
        has_child: false,
        has_pet: true,
        pet_type: 'Dog',
        scene_types: ['beach', 'sky', 'sea'],
        face_quality_max: null,
        head_body_ratios: [0.2, 0.1],
        frame_count: 10,
      },
    ]);
    expect(
      mac.helpers.paramsOf('analyze-image').filter((asked) => `${asked.path}`.includes('clip')),
    ).toHaveLength(11);
    expect(mac.pushed.map(([channel]) => channel)).toEqual(['ai-analysis-progress', 'ai-analysis-complete']);

    setSetting('clipAnalysisCacheVersion', '2');
    clearAnalysesOfOtherVersions();
    expect(getClipAnalysis('/photos/clip.mov')).not.toBeNull();
    setSetting('clipAnalysisCacheVersion', '1');
    clearAnalysesOfOtherVersions();
    expect(getAllClipAnalysis()).toEqual([]);
  });

  it('does not start the helper again once the application has stopped it', async () => {
    addFile('/photos/a.mov', {}, 3);
    addFile('/photos/b.mov', {}, 3);
    mac.helpers.follow(sees('_thumb', {}), { command: 'analyze-image', acts: 'waits' });
    aiBridge.start();
    queueAll();
    await eventually(() => expect(mac.helpers.commands()).toHaveLength(2));
    stopAIHelper();
    await new Promise(setImmediate);
    expect([aiBridge.available, getAllClipAnalysis()]).toEqual([false, []]);
  });
});

describe.runIf(canUseStandInHelpers)('the search', () => {
  const mac = withMac(stopAIHelper);
  const search = (question: string, activeFolder?: string) =>
    searchClips(mac.page, question, { mediaMode: 'all', activeFolder });
  const understands = (data: object) => ({
    command: 'chat-send',
    data: { type: 'search_conditions', ...data },
  });

  function addLibrary(): void {
    addFile('/CARD/dog.nev', { cameraModel: 'NIKON Z 8', creationTime: '2024-05-01T23:59:59.500' });
    addFile('/CARD/cat.mov', { cameraModel: 'NIKON Z 9', creationTime: '2024-05-01T10:00:00' });
    addFile('/CARD2/sea.mov', { cameraModel: 'NIKON Z 8', lensModel: 'NIKKOR Z 24-70mm f/4 S' });
  }

  it.each([
    ['Z8の動画', undefined, ['/CARD/dog.nev', '/CARD2/sea.mov']],
    ['Z8の動画', '/CARD', ['/CARD/dog.nev']],
    ['z 24-70mm f/4 s', undefined, ['/CARD2/sea.mov']],
    ['nraw', undefined, ['/CARD/dog.nev']],
  ])('finds "%s" in %s without the helper', async (question, folder, clipPaths) => {
    addLibrary();
    const text = `${question}\n${clipPaths.length} clip(s) found.`;
    expect(await search(question, folder)).toEqual({
      type: 'response',
      text,
      clipCount: clipPaths.length,
      clipPaths,
    });
    expect(aiBridge.available).toBe(false);
  });

  it.each([
    ['2024年のZ8', { dateTo: '2024-05-01' }, { clipPaths: ['/CARD/cat.mov'] }],
    ['犬と海', { camera: 'Z 9', dateFrom: '2030' }, { clipPaths: ['/CARD/dog.nev'] }],
    ['子供', { hasSceneQuery: true }, { clipPaths: ['/CARD/cat.mov'] }],
    ['gulls', { hasPet: true, petType: 'Bird', limit: 1 }, { clipCount: 2, clipPaths: ['/CARD/dog.nev'] }],
    ['summer', { lens: '24-70' }, { clipPaths: ['/CARD2/sea.mov'] }],
    ['anything', { lens: '24-70' }, { text: expect.stringContaining('Could not determine') }],
    ['hello', { type: 'response', text: 'Hello!' }, { text: 'Hello!' }],
  ])('corrects what the helper makes of "%s"', async (question, guessed, reply) => {
    addLibrary();
    mac.helpers.follow(
      understands(guessed),
      sees('dog', { hasPet: true, petType: 'dog', sceneTypes: ['sea'] }),
      sees('cat', { hasPet: true, petType: 'Cat', hasChild: true }),
      sees('sea', { sceneTypes: ['sea'] }),
      { command: 'match-tags', data: { matchedTags: ['sea'] } },
    );
    expect(await search(question)).toMatchObject({ type: 'response', ...reply });
  });

  it('tells a failure from a search that was cancelled', async () => {
    mac.helpers.follow(
      { command: 'chat-send', about: 'first', acts: 'waits' },
      { command: 'chat-send', error: 'Busy' },
    );
    const first = search('first');
    expect(await search('second')).toEqual({ type: 'error', text: 'AI error: Error: Busy' });
    expect(await first).toEqual({ type: 'cancelled' });

    const again = search('first again');
    await eventually(() => expect(mac.helpers.paramsOf('chat-send')).toHaveLength(2));
    stopAIHelper();
    expect(await again).toEqual({ type: 'cancelled' });
  });
});
