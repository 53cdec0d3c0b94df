import { createBatcher } from '../../../common/base/batcher.ts';
import { combineDisposers } from '../../../common/base/combineDisposers.ts';
import { type EditParams, formatSliderForDisplay, SLIDER_DEFS } from '../../../common/edit/editParams.ts';
import { TONE_CURVE_CHANNEL_VALUE, toneCurveChannelShortLabel } from '../../../common/edit/toneCurve.ts';
import { listenForCommands } from '../../commands/index.ts';
import type { Translate } from '../../i18n/index.ts';
import { isRemoteEditWorkerWindow } from '../../platform/index.ts';
import { editorContext } from '../commands/editorContext.ts';
import { useEditor, watchEditor } from '../session/editorStore.ts';
import { isLoaded } from '../session/selectors.ts';
import { controllerCommands } from './controllerCommands.ts';
import { flushTurns } from './turns.ts';

/** Quick enough for a controller's display, without a message for each step of a dragged slider. */
const REPORT_WAIT_MS = 50;

/** Lets a controller drive the editor and show its values. The hidden editor has no controller. Returns its cleanup. */
export function serveController(t: Translate): (() => void) | undefined {
  if (isRemoteEditWorkerWindow()) return undefined;
  window.vexaAPI.loupedeckSetEditActive(true);
  return combineDisposers([
    flushTurns,
    listenForCommands({ scope: 'editor', commands: controllerCommands, getContext: editorContext }),
    reportSliders(t),
    reportToneCurveChannel(),
    () => window.vexaAPI.loupedeckSetEditActive(false),
  ]);
}

/** Reports all sliders when a still opens and when its stored edit has been read, and then those that change. */
function reportSliders(t: Translate): () => void {
  let reported: EditParams | undefined;
  const reportChanges = () => {
    const { still, edit } = useEditor.getState();
    if (!still) return;
    for (const { key, label } of SLIDER_DEFS) {
      const value = edit.params[key];
      if (value !== reported?.[key]) report(key, value, t(label), formatSliderForDisplay(key, value));
    }
    reported = edit.params;
  };
  const changes = createBatcher<EditParams>({ waitMs: REPORT_WAIT_MS }, reportChanges);
  return combineDisposers([
    changes.flush,
    watchEditor(
      (state) => [state.still, isLoaded(state)],
      () => {
        reported = undefined;
        reportChanges();
      },
    ),
    watchEditor(
      ({ edit }) => [edit.params],
      ({ edit }) => changes.add(edit.params),
    ),
  ]);
}

const reportToneCurveChannel = () =>
  watchEditor(
    ({ toneCurveActiveChannel }) => [toneCurveActiveChannel],
    ({ toneCurveActiveChannel: channel }) =>
      report(
        'toneCurveChannel',
        TONE_CURVE_CHANNEL_VALUE[channel],
        'Curve Ch.',
        toneCurveChannelShortLabel(channel),
      ),
  );

function report(key: string, value: number, label: string, formatted: string): void {
  window.vexaAPI.loupedeckNotifySlider({ key, value, label, formatted, valueIsKelvin: false });
}
