/*
 * Checks how the changes that phones ask for are joined, ordered and relieved of settings that the
 * desk has changed. The tests share one job list in `jobs.ts`, so it is emptied around each of
 * them. They fill it through `ask`, then either play the hidden editor until nothing waits or read
 * which controls are left.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import type { RemoteWebControl } from '../../../common/remote/remoteWeb.ts';
import {
  addJob,
  controlsOf,
  forgetAllJobs,
  giveWayToDesk,
  nextJob,
  noteDone,
  slidersToCome,
  takeInHand,
} from './jobs.ts';

beforeEach(forgetAllJobs);
afterEach(forgetAllJobs);

const ask = (filePath: string, control: Partial<RemoteWebControl>, device = 'phone') =>
  addJob({ filePath, action: 'set-params', seq: 0, ...control }, device);

function carryOutAll(): string[] {
  const done: string[] = [];
  for (let job = nextJob(); job; job = nextJob()) {
    // Notes when the device was served, on which the turns between devices rest.
    takeInHand(job);
    noteDone(job);
    // `noteDone` may have joined this job to an earlier one, but only the earlier job's control
    // changes then.
    done.push(`${job.control.filePath} ${job.control.action} ${JSON.stringify(job.control.params ?? {})}`);
  }
  return done;
}

it('gets the last position of a slider, though two photos are edited in turn', () => {
  for (const exposure of [1, 2, 3]) for (const path of ['a', 'b']) ask(path, { params: { exposure } });
  ask('a', { action: 'save-current', params: { tint: 4 } });
  ask('a', { action: 'auto' });
  ask('a', { params: { exposure: 5 } });
  expect(carryOutAll()).toEqual([
    'a save-current {"exposure":3,"tint":4}',
    'b set-params {"exposure":3}',
    'a auto {}',
    'a set-params {"exposure":5}',
  ]);
});

it('serves each device in its turn, however much one asks for, and keeps the order within a photo', () => {
  let count = 0;
  // An even number always gets `rotate90`, which never joins, and an odd one `auto`, which joins
  // the `auto` still waiting for its file. So the list grows by 500, 250 and 250 jobs, and the ask
  // with `count` 1500 is refused.
  while (ask(`flood ${count % 500}`, { action: count % 2 ? 'auto' : 'rotate90' }, 'hostile')) count++;
  expect(count).toBeLessThan(2000);
  ask('a', { params: { exposure: 1 } }, 'first');
  ask('b', { params: { exposure: 1 } }, 'second');
  ask('a', { action: 'auto' }, 'second');
  const done = carryOutAll().filter((each) => !each.startsWith('flood'));
  expect(done).toEqual(['a set-params {"exposure":1}', 'b set-params {"exposure":1}', 'a auto {}']);
});

it('takes back no value that the desk has changed since', () => {
  ask('a', { params: { exposure: 1, tint: 2 } });
  giveWayToDesk('a', { settings: ['exposure'], turns: 0 }, null);
  expect(slidersToCome('a')).toEqual({ tint: 2 });
});

it.each(['has in hand', 'has carried out'])(
  "has the desk's value follow an older one that the hidden editor %s and not stored",
  (state) => {
    ask('a', { params: { exposure: 1, tint: 2 } });
    const job = nextJob();
    if (job) takeInHand(job);
    if (job && state === 'has carried out') noteDone(job);
    ask('a', { params: { exposure: 1.5, shadows: 3 } });
    const edit = { paramsJson: '{"exposure":3,"contrast":4}', cropJson: null };
    // Exposure leaves both jobs, then joins the waiting one as 3. Contrast is not among the
    // changed settings, so it isn't passed on.
    giveWayToDesk('a', { settings: ['exposure'], turns: 0 }, edit);
    expect(controlsOf('a').map(({ params }) => params)).toEqual([{ tint: 2 }, { shadows: 3, exposure: 3 }]);
  },
);

it('turns a crop that the hidden editor has yet to carry out along with its photo', () => {
  ask('a', { crop: { cropRect: { x: 0, y: 0.5, w: 0.5, h: 0.5 }, baseRotationDelta90: 3 } });
  // With `turns` at 0 the phone's crop would be dropped instead. Here 3 + 1 quarter turns come to
  // 0.
  giveWayToDesk('a', { settings: ['crop'], turns: 1 }, null);
  const cropRect = { x: 0, y: 0, w: 0.5, h: 0.5 };
  expect(controlsOf('a')).toMatchObject([{ crop: { cropRect, baseRotationDelta90: 0 } }]);
});
