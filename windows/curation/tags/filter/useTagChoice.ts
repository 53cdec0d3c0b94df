import { useState } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { useFileStore } from '../../../state/index.ts';
import type { TagChoice } from './tagChoice.ts';

interface Draft {
  choice: TagChoice;
  search: string;
}

/**
 * The choice of tags and the search text while the dialog is open. Both start anew when the filter or the tags change.
 */
export function useTagChoice() {
  const from = useFileStore(
    useShallow(({ filters, customTagSettings }) => ({
      customTagIds: filters.customTagIds,
      customTagMode: filters.customTagMode,
      customTagUntagged: filters.customTagUntagged,
      tags: customTagSettings.tags,
    })),
  );
  const { tags, ...applied } = from;
  const [changed, setChanged] = useState<Draft & { from: typeof from }>();
  const draft: Draft = changed?.from === from ? changed : { choice: applied, search: '' };
  return {
    tags,
    applied,
    ...draft,
    setChoice: (choice: TagChoice) => setChanged({ ...draft, choice, from }),
    setSearch: (search: string) => setChanged({ ...draft, search, from }),
  };
}
