import { useMemo } from 'react';
import { useI18n } from '../../i18n/index.ts';
import { getCurrentVisibleFiles, useFileStore } from '../../state/index.ts';
import styles from './ScopeChoice.module.css';
import { countSelectedStills, type Scope } from './scopes.ts';

const TEXTS = {
  'active-folder': { label: 'gpx.scopeCurrent', hint: 'gpx.scopeCurrentHint' },
  selection: { label: 'gpx.scopeSelection', hint: 'gpx.scopeSelectionHint' },
  all: { label: 'gpx.scopeAll', hint: 'gpx.scopeAllHint' },
} as const;

interface ScopeChoiceProps {
  scopes: readonly Scope[];
  scope: Scope;
  onChoose: (scope: Scope) => void;
}

export function ScopeChoice({ scopes, scope, onChoose }: ScopeChoiceProps) {
  const { t } = useI18n();
  const files = useFileStore(getCurrentVisibleFiles);
  const selectedFiles = useFileStore((state) => state.selectedFiles);
  // biome-ignore lint/correctness/useExhaustiveDependencies: nothing else of the store counts.
  const count = useMemo(() => countSelectedStills(useFileStore.getState()), [files, selectedFiles]);
  return (
    <div className={styles.scopes}>
      {scopes.map((offered) => (
        <label key={offered} className={styles.scope}>
          <input
            type="radio"
            name="gpx-scope"
            checked={offered === scope}
            onChange={() => onChoose(offered)}
          />
          <span>
            {t(TEXTS[offered].label)}
            <small>{t(TEXTS[offered].hint, { count })}</small>
          </span>
        </label>
      ))}
    </div>
  );
}
