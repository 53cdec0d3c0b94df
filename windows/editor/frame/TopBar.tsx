import { ChevronLeft, ChevronRight, Grid3x3, LayoutGrid, Redo2, Undo2, X } from 'lucide-react';
import { GRID_MODES } from '../../../common/edit/crop.ts';
import { useI18n } from '../../i18n/index.ts';
import { isSecondaryWindow, useFileStore } from '../../state/index.ts';
import { Button, Icon, IconButton, MenuButton, RangeInput, tooltip } from '../../ui/index.ts';
import { editorCommands } from '../commands/editorCommands.ts';
import { type EditorCommand, runEditorCommand } from '../commands/editorContext.ts';
import { useIsExporting } from '../commands/exporting.ts';
import { useEditor } from '../session/editorStore.ts';
import { canRedo, canUndo } from '../session/selectors.ts';
import { fitPercentOf, zoomToPercent } from '../view/viewport.ts';
import { snapZoomPercent, zoomSliderOf } from '../view/zoom.ts';
import { SizeBadge, StatusBadges } from './StatusBadges.tsx';
import styles from './TopBar.module.css';

const runs = (command: EditorCommand) => ({ onClick: () => runEditorCommand(command) });

export function TopBar() {
  return (
    <div className={`quiet-pro-edit-hud ${styles.bar}`}>
      <Commands />
      <History />
      <StatusBadges />
      <SizeBadge />
      <ZoomControl />
      <GridChoice />
      <Navigation />
    </div>
  );
}

function Commands() {
  const { t } = useI18n();
  const isExporting = useIsExporting();
  const hasClipboard = useFileStore(({ editClipboard }) => editClipboard !== null);
  return (
    <div className={styles.commands} data-has-clipboard={hasClipboard}>
      <Button
        kind="primary"
        disabled={isExporting}
        {...tooltip(t('edit.export.title'))}
        {...runs(editorCommands.export)}
      >
        {t(isExporting ? 'edit.export.exporting' : 'edit.export.action')}
      </Button>
      <Button data-action="copy" {...tooltip(t('edit.copy.titleShortcut'))} {...runs(editorCommands.copy)}>
        {t('edit.copy.action')}
      </Button>
      <Button
        data-action="paste"
        disabled={!hasClipboard}
        {...tooltip(t('edit.paste.titleShortcut'))}
        {...runs(editorCommands.paste)}
      >
        {t('edit.paste.action')}
      </Button>
    </div>
  );
}

function History() {
  const { t } = useI18n();
  const { undo, redo } = editorCommands;
  return (
    <div className={styles.group}>
      <IconButton icon={Undo2} label={t(undo.label)} disabled={!useEditor(canUndo)} {...runs(undo)} />
      <IconButton icon={Redo2} label={t(redo.label)} disabled={!useEditor(canRedo)} {...runs(redo)} />
    </div>
  );
}

function ZoomControl() {
  const { t } = useI18n();
  const zoom = useEditor((state) => state.zoom);
  const fitPercent = useEditor(fitPercentOf);
  const slider = zoomSliderOf(zoom, fitPercent);
  return (
    <div className={styles.zoom}>
      <span>Fit {fitPercent ? `${Math.round(fitPercent)}%` : '--'}</span>
      <span>{fitPercent && `View ${Math.round(fitPercent * zoom)}%`}</span>
      <RangeInput
        label={t('preview.zoom')}
        {...slider}
        disabled={useEditor(({ cropEnabled }) => cropEnabled)}
        onChange={(percent) => zoomToPercent(snapZoomPercent(percent, slider.min))}
      />
    </div>
  );
}

function GridChoice() {
  const { t } = useI18n();
  const gridMode = useEditor((state) => state.gridMode);
  const entries = GRID_MODES.map(({ key, label }) => ({
    label: t(label),
    isOn: key === gridMode,
    onSelect: () => useEditor.setState({ gridMode: key }),
  }));
  return <MenuButton icon={Grid3x3} label={t('edit.grid.title')} entries={entries} />;
}

function Navigation() {
  const { t } = useI18n();
  return (
    <div className={styles.navigation}>
      <IconButton
        icon={ChevronLeft}
        label={t('edit.navigation.previousAria')}
        {...tooltip(t('edit.navigation.previous'))}
        {...runs(editorCommands.previous)}
      />
      <IconButton
        icon={ChevronRight}
        label={t('edit.navigation.nextAria')}
        {...tooltip(t('edit.navigation.next'))}
        {...runs(editorCommands.next)}
      />
      {!isSecondaryWindow() && (
        <button
          type="button"
          className={styles.thumbnails}
          aria-label={t('edit.navigation.thumbnails')}
          {...tooltip(t('edit.navigation.backToThumbnails'))}
          {...runs(editorCommands.backToThumbnails)}
        >
          <Icon shape={LayoutGrid} />
          <span>{t('edit.navigation.thumbnails')}</span>
        </button>
      )}
      <IconButton icon={X} label={t('edit.closeEsc')} {...runs(editorCommands.close)} />
    </div>
  );
}
