/*
 * Tests how pictures get positions from a GPX track by their time. Most cases share one short
 * track, parsed from a text that also holds points which must be ignored. `at` makes the capture
 * time for a second of that track, and `match` sends a single picture through the matching and
 * returns its row. The last test uses a real photo and track, and is skipped where the samples are
 * missing.
 */
import { existsSync } from 'node:fs';
import path from 'node:path';
import { describe, expect, it } from 'vitest';
import type { GpxImportTarget } from '../../../common/metadata/gpx.ts';
import { sampleMedia } from '../../../common/testing/sampleMedia.ts';
import { readStillMetadata } from '../stills/index.ts';
import { matchPositions } from './matchPositions.ts';
import { readTrack, trackPointsIn } from './track.ts';

// Ten seconds and a hundredth of a degree apart.
const track = trackPointsIn(`<?xml version="1.0"?><!DOCTYPE gpx [<!ENTITY lol "lol">]>
  <gpx><time>2020-01-01T00:00:00Z</time>
  <!-- <trkpt lat="1" lon="1"><time>2024-05-03T09:00:05Z</time></trkpt> -->
  <trkpt lon='5.01' lat='43.01'><ele>1</ele><time>2024-05-03T09:00:10Z</time></trkpt>
  <rtept lat="43" lon="5"><time> 2024-05-03T09:00:00 </time></rtept>
  <wpt lat="43.02" lon="5.02"><time>2024-05-03T11:00:20+02:00</time><name>&lol;</name></wpt>
  <wpt lat="9" lon="9"/><time>2024-05-03T09:00:05Z</time>
  <wpt lat="9" lon="9"><extensions><time>2024-05-03T09:00:05Z</time></extensions></wpt>
  <wpt lat="" lon="9"><time>2024-05-03T09:00:05Z</time></wpt>
  <trkpt lat="9" lon="9"><time>soon</time></trkpt></gpx>`);

/**
 * Months count from zero, so this is 3 May 2024, 09:00 UTC, the time of the earliest point.
 */
const start = Date.UTC(2024, 4, 3, 9);

/**
 * The default offset of one second makes up for the slow clock in `at`, so the seconds given there
 * are seconds of the track.
 */
function match(
  target: Partial<GpxImportTarget>,
  toleranceSeconds = 4,
  points = track,
  timeOffsetSeconds = 1,
) {
  const whole = {
    filePath: '/a.jpg',
    fileName: 'a.jpg',
    creationTime: null,
    latitude: null,
    longitude: null,
  };
  const wanted = {
    gpxPath: '/walk.gpx',
    toleranceSeconds,
    timeOffsetSeconds,
    targets: [{ ...whole, ...target }],
  };
  return matchPositions(wanted, points).rows[0];
}

/** As a camera writes it, in this computer's zone and one second slow. */
function at(seconds: number): Partial<GpxImportTarget> {
  // `toISOString` prints UTC, so the zone is added beforehand to get local time. Two hours ahead
  // of UTC the offset is -120 minutes, and `at(10)` gives 11:00:09.
  const local = new Date(start + (seconds - 1) * 1000 - new Date(start).getTimezoneOffset() * 60_000);
  // Cutting after 23 characters keeps the milliseconds but drops the `Z`, which would turn the
  // local time into UTC.
  return { creationTime: local.toISOString().slice(0, 23).replace('T', ' ') };
}

// The second point of the text is the earliest, so sorting is needed. A time without a zone counts
// as UTC here, and 11:00:20+02:00 is second 20. Points in comments, without a time of their own,
// without a latitude or with an unreadable time are left out.
it('reads the points that have a position and a time, in the order of time', () => {
  expect(track).toEqual([
    { latitude: 43, longitude: 5, time: start },
    { latitude: 43.01, longitude: 5.01, time: start + 10_000 },
    { latitude: 43.02, longitude: 5.02, time: start + 20_000 },
  ]);
});

// `deltaMs` is the distance to the nearest point, even between two: second 12.5 is 2.5 s after the
// point at 10 and a quarter of the way to the next, so the latitude is 43.01 + 0.25 × 0.01 =
// 43.0125. Outside the track the end point is taken, and exactly 4 s is still within the
// tolerance.
it.each([
  ['on a point', at(10), 43.01, 'nearest', 0, 10],
  ['between two', at(12.5), 43.0125, 'interpolated', 2500, 12.5],
  ['before the first', at(-4), 43, 'nearest', 4000, 0],
  ['behind the last', at(24), 43.02, 'nearest', 4000, 20],
])('finds the position of a picture taken %s', (_, target, latitude, method, deltaMs, seconds) => {
  const row = match(target);
  expect(row).toMatchObject({ status: 'matched', method, deltaMs, reason: null });
  expect(row?.latitude).toBeCloseTo(latitude, 9);
  expect(row?.gpsTime).toBe(new Date(start + seconds * 1000).toISOString());
});

// Latitude 0 is a real position and must not pass for a missing one. Second 5 lies 5 s from both
// neighbours, beyond the tolerance of 4 s.
it.each([
  [
    'a position already',
    { ...at(10), latitude: 0, longitude: 1 },
    'skipped-existing-gps',
    'Existing GPS found',
  ],
  ['no time', {}, 'missing-capture-time', 'Capture time unavailable'],
  ['an odd time', { creationTime: 'noon' }, 'missing-capture-time', 'Capture time could not be parsed'],
  ['a time far from all points', at(5), 'unmatched', 'No GPX point within tolerance'],
])('reports why a picture with %s gets no position', (_, target, status, reason) => {
  expect(match(target)).toMatchObject({ status, reason, latitude: null, gpsTime: null, method: null });
});

it('reports when the track has no times', () => {
  expect(match(at(0), 4, [])?.reason).toBe('No GPX points with timestamps found');
});

it.each(['2024-05-03', '2024:05:03 00:00', '2024:05:03T00:00:00', '2024-05-03 00:00:00.00'])(
  'takes "%s" for local time',
  (creationTime) => {
    // The extra second matches the default offset. With a tolerance of 0 the time must be hit
    // exactly, so a date read as UTC would miss in other zones.
    const time = new Date(2024, 4, 3).getTime() + 1000;
    expect(match({ creationTime }, 0, [{ latitude: 1, longitude: 2, time }])?.status).toBe('matched');
  },
);

it('crosses the date line the short way', () => {
  const points = [
    { latitude: 0, longitude: 179, time: start },
    { latitude: 0, longitude: -179, time: start + 4000 },
  ];
  // Three quarters of the way is 179 + 0.75 × 2 = 180.5, which is written as -179.5. Plain
  // interpolation would give -89.5.
  expect(match(at(3), 4, points)?.longitude).toBeCloseTo(-179.5, 9);
});

const samples = sampleMedia('gpx');
describe.skipIf(!existsSync(samples))('a photo and its track (skipped without ../shared/media)', () => {
  it('belong together', async () => {
    const still = await readStillMetadata(path.join(samples, 'furnace-creek.jpg'));
    const creationTime = still?.metadata.creationTime ?? '';
    // The camera showed the time of California.
    const target = { creationTime: `${creationTime.replace(' ', 'T')}-08:00` };
    // The offset is 0 here, since this capture time carries its zone and hasn't been shifted by
    // `at`.
    const row = match(target, 90, await readTrack(path.join(samples, 'furnace-creek.gpx')), 0);
    expect(row).toMatchObject({ status: 'matched', method: 'interpolated', deltaMs: 3000 });
    expect(row?.latitude).toBeCloseTo(36.448575, 6);
    expect(row?.longitude).toBeCloseTo(-116.855245, 6);
  });
});
