import { type MouseEvent, useEffect } from 'react';
import { create } from 'zustand';
import { menuCommand, runCommand, stillTargets } from '../../commands/index.ts';
import { type Translate, useI18n } from '../../i18n/index.ts';
import { useFileStore } from '../../state/index.ts';
import { Menu, type MenuEntry } from '../../ui/index.ts';
import { editorCommands as commands } from '../commands/editorCommands.ts';
import { type EditorContext, editorContext, runEditorCommand } from '../commands/editorContext.ts';
import { useEditor } from '../session/editorStore.ts';
import { filePathOf } from '../session/selectors.ts';

type MenuArea = 'preview' | 'filmstrip';

const useOpenMenu = create<{ x: number; y: number; area: MenuArea } | null>(() => null);

const closeMenu = () => useOpenMenu.setState(null, true);

export function openMenu(area: MenuArea, click: MouseEvent): void {
  click.preventDefault();
  useOpenMenu.setState({ x: click.clientX, y: click.clientY, area }, true);
}

/** The context menu of the picture and of the filmstrip. */
export function EditorMenu() {
  const { t } = useI18n();
  const menu = useOpenMenu();
  const selected = useFileStore(({ selectedFiles }) => selectedFiles);
  // The right click may itself have opened the file that the entries are for.
  const path = useEditor(filePathOf);
  useEffect(() => closeMenu, []);
  if (!menu) return null;

  const context = editorContext();
  const isFilmstrip = menu.area === 'filmstrip';
  const targets =
    isFilmstrip && selected.size > 1 ? stillTargets({ ...context, targets: [...selected] }) : [path];
  const entries = (isFilmstrip ? filmstripMenu : previewMenu)({ ...context, targets }, t);
  return <Menu at={menu} entries={entries} opensUpwards={isFilmstrip} onClose={closeMenu} />;
}

/** The labels of these commands name their keys already. */
const entriesOf = (
  listed: Parameters<typeof menuCommand<EditorContext>>[0][],
  context: EditorContext,
  t: Translate,
) => listed.map((command) => ({ ...menuCommand(command, t, context), shortcut: undefined }));

function previewMenu(context: EditorContext, t: Translate): MenuEntry[] {
  const resets = [commands.resetSlider].filter(({ applies }) => applies(context));
  const groups = [
    [...resets, commands.resetSliders],
    [commands.autoTone, commands.autoLevel],
    [commands.copy, commands.paste],
    [commands.queueExport, commands.export],
  ];
  return [
    { label: '← ← ←', onSelect: () => runEditorCommand(commands.previous) },
    { label: '→ → →', onSelect: () => runEditorCommand(commands.next) },
    ...groups.flatMap((group) => ['separator' as const, ...entriesOf(group, context, t)]),
  ];
}

function filmstripMenu(context: EditorContext, t: Translate): MenuEntry[] {
  if (context.store.selectedFiles.size < 2) {
    return [
      ...entriesOf([commands.copy, commands.paste], context, t),
      'separator',
      ...entriesOf([commands.queueExport, commands.export], context, t),
    ];
  }
  const count = context.targets.length;
  const entry = (command: typeof commands.paste | typeof commands.export, label: string) => ({
    label,
    disabled: !command.applies(context),
    onSelect: () => runCommand(command, context),
  });
  return [
    entry(commands.paste, t('edit.paste.toSelected', { count })),
    'separator',
    entry(commands.export, t('edit.export.selected', { count })),
  ];
}
