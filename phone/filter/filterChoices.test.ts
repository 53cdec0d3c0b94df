/*
 * Checks which labels a search leaves in the filter sheet, and how the summary line counts. One
 * small answer serves all search cases; each case adds a query and a partial filter, and the
 * labels of all sections are compared in the order of the sheet. The expected lists therefore
 * depend on the order of sections as well as on the matching.
 */
import { expect, it } from 'vitest';
import { normalizeCustomTagSettings } from '../../common/library/customTags.ts';
import { remoteFilterRecord } from '../../common/remote/filters.ts';
import { equipmentSections, markSections, type Offer, shotAxes, summaryText } from './filterChoices.ts';

const counted = (...values: string[]) => values.map((value) => ({ value, count: 1 }));
const answer: Offer['answer'] = {
  customTagSettings: normalizeCustomTagSettings(null),
  filterOptions: {
    ...{ codecs: [], resolutions: [], apertures: [], exposureTimes: [], isos: [], focalLengths: [] },
    cameraModels: ['Z 8'],
    lenses: ['24-120mm', '400mm'],
    ratings: [0, 3],
    colorLabels: [1],
    customTags: [],
  },
  shotExifCandidates: {
    focalLengths: counted('24 mm', '50 mm'),
    apertures: [],
    exposureTimes: counted('2s', '1/250', '__nodata__'),
    isos: counted('100'),
  },
};

// The full-width digits find 24 through normalization. In the last case the chosen tag stays
// although it is not offered, while the chosen ISO 3200 yields no label, because shot rows come
// from the candidates alone.
it.each([
  ['レンズ', {}, ['24-120mm', '400mm']],
  ['２４', {}, ['24 mm', '24-120mm']],
  ['SHUTTER speed', {}, ['2 s', '1/250 s', 'nodata']],
  ['iso 100', { ratings: [5], edited: 'edited' }, ['★★★★★', 'Edited', 'ISO 100']],
  ['nowhere', { customTagIds: ['gone'], isos: ['3200'] }, ['gone']],
])('offers for "%s" and %j', (query, filters, labels) => {
  const offer = { answer, query, filters: remoteFilterRecord.normalize(filters) };
  const sections = [...markSections(offer), ...shotAxes(offer), ...equipmentSections(offer)];
  expect(sections.flatMap(({ choices }) => choices.map(({ label }) => label))).toEqual(labels);
});

it('counts every chosen value', () => {
  // File name, end date and edit state count one each and the two ratings count two, which makes
  // 5.
  const filters = { fileName: 'a', dateTo: '2025-01-01', edited: 'edited', ratings: [1, 2] };
  expect(summaryText(remoteFilterRecord.normalize(filters), 3, 9)).toBe('5 filters selected · 3 / 9 photos');
});
