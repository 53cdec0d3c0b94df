/*
 * Shows a coloured label for the current engine and, where switching is possible, wraps it in a
 * button that opens the engine dialog. Engine, path and load state come from the store, and
 * nothing is drawn until the picture is known. The plain label is returned when developing RAW is
 * turned off in the settings or the path is no supported RAW file. Otherwise the tooltip joins the
 * decoder's name, the look's title and a hint on choosing.
 */
import { isDngPath, isSupportedEditModeRawPath } from '../../../../common/decoding/fileKinds.ts';
import { formatAppleRawEngineTitle } from '../../../../common/edit/appleRaw.ts';
import { getEditModeDisplayLabel } from '../../../../common/edit/engine.ts';
import { useI18n } from '../../../i18n/index.ts';
import { tooltip } from '../../../ui/index.ts';
import { openDialog } from '../../session/dialogs.ts';
import { useEditor } from '../../session/editorStore.ts';
import { engineOf, isLoaded, sourcePathOf } from '../../session/selectors.ts';
import styles from './EngineBadge.module.css';
import { enginesToChooseFrom } from './panelRules.ts';

/**
 * Keyed by engine, plus dng, which is no engine value here but a variant picked for libraw on a
 * DNG path.
 */
const LOOKS = {
  'nikon-sdk': { background: 'rgba(250, 204, 21, 0.85)', title: 'Nikon SDK (NEF/NRW) — 16-bit RAW' },
  'apple-raw': { background: 'rgba(56, 189, 248, 0.85)', title: '16-bit linear RGB' },
  dng: { background: 'rgba(96, 165, 250, 0.85)', title: 'DNG — 16-bit RAW' },
  libraw: { background: 'rgba(52, 211, 153, 0.85)', title: 'LibRaw — 16-bit RAW' },
  'heif-native': { background: 'rgba(45, 212, 191, 0.85)', title: 'HEIF/HIF native — 10-bit still' },
  jpg: { background: 'rgba(161, 161, 170, 0.85)', title: 'JPG (thumbnail preview)' },
};

/** Names the engine in force. For a RAW file, a double click offers the others. */
export function EngineBadge() {
  const { t } = useI18n();
  const engine = useEditor(engineOf);
  const path = useEditor(sourcePathOf);
  const isKnown = useEditor(isLoaded);
  const probe = useEditor(({ picture }) => picture?.appleRaw);
  const developsRaw = useEditor(({ rawSettings }) => rawSettings.developModeEnabled);
  // This return has to stay below the hooks, since React needs the same hooks in the same order on
  // every render.
  if (!isKnown) return null;

  // For a DNG under libraw only colour and tooltip change; the data attribute below still says
  // libraw.
  const { background, title } = LOOKS[engine === 'libraw' && isDngPath(path) ? 'dng' : engine];
  const label = (
    <span className={styles.badge} style={{ background }} data-engine-badge={engine}>
      {getEditModeDisplayLabel(engine, path)}
    </span>
  );
  if (!developsRaw || !isSupportedEditModeRawPath(path)) return label;

  const decoder = engine === 'apple-raw' ? [formatAppleRawEngineTitle(probe)] : [];
  // The engine in force is left out, so the dialog offers only real changes.
  const choose = () =>
    openDialog({ kind: 'engine', options: enginesToChooseFrom(path).filter((other) => other !== engine) });
  return (
    <button
      type="button"
      className={styles.button}
      onDoubleClick={choose}
      // When a key presses the button, the click count is 0.
      onClick={({ detail: clickCount }) => clickCount === 0 && choose()}
      {...tooltip([...decoder, title, t('edit.engine.chooseTitle')].join('\n'))}
    >
      {label}
    </button>
  );
}
