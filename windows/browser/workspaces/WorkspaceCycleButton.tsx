import { Monitor } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useI18n } from '../../i18n/index.ts';
import { inBackground, useFileStore } from '../../state/index.ts';
import { IconButton, tooltip } from '../../ui/index.ts';

/** Steps through the pinned workspaces. Only there while the application may have several windows. */
export function WorkspaceCycleButton() {
  const { t } = useI18n();
  const isOffered = useFileStore(({ multiWindowEnabled }) => multiWindowEnabled);
  const names = usePinnedNames();
  if (!isOffered) return null;

  const label = t('workspace.cycle');
  const choices = names.map((name, index) => `${index + 1}. ${name}`);
  if (choices.length === 0) choices.push(t('workspace.noPriority'));
  return (
    <IconButton
      icon={Monitor}
      label={label}
      {...tooltip([label, ...choices].join('\n'))}
      disabled={names.length === 0}
      onClick={step}
    />
  );
}

function usePinnedNames(): string[] {
  const [names, setNames] = useState<string[]>([]);
  useEffect(() => {
    const refresh = () =>
      inBackground(window.vexaAPI.workspaceListPriorities(), (pinned) =>
        setNames(pinned.map(({ name }) => name)),
      );
    refresh();
    return window.vexaAPI.onWorkspaceChanged(refresh);
  }, []);
  return names;
}

function step(): void {
  inBackground(window.vexaAPI.workspaceCyclePriority(), ({ ok, warnings }) => {
    if (!ok) console.warn('[workspace:cycle]', warnings);
  });
}
