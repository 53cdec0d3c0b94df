import { session } from 'electron';

/** Of all that a page can ask the browser for, ours only copy text. */
const isUsed = (permission: string) => permission === 'clipboard-sanitized-write';

/** The shell would grant pages everything, and fetch dictionaries from their maker for texts that we don't check. */
export function restrictPages(): void {
  const { defaultSession } = session;
  defaultSession.setPermissionCheckHandler((_page, permission) => isUsed(permission));
  defaultSession.setPermissionRequestHandler((_page, permission, decide) => decide(isUsed(permission)));
  defaultSession.setSpellCheckerLanguages([]);
  // macOS checks in languages of its own, and would underline the names of tags.
  defaultSession.spellCheckerEnabled = false;
}
