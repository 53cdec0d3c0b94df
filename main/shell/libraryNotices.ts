// What the user is told when damage is found in the library, or when its copy has taken its place.
import { app, dialog } from 'electron';
import { getCurrentMainMessages, getCurrentTroubleMessages } from '../i18n/index.ts';
import { giveWayToCopy, lacksLastChanges, timeOfCopyTakenUp } from '../store/index.ts';

/** For damage in a library that can still be used: whoever has work to finish quits later. */
export async function tellOfDamage(): Promise<void> {
  process.once('exit', giveWayToCopy);
  const text = getCurrentTroubleMessages();
  const { response } = await dialog.showMessageBox({
    type: 'warning',
    buttons: [getCurrentMainMessages().quit, text.later],
    defaultId: 1,
    cancelId: 1,
    noLink: true,
    message: text.damageFoundMessage,
    detail: text.damageFoundDetail,
  });
  if (response === 0) app.quit();
}

export async function tellOfCopyTakenUp(): Promise<void> {
  const made = timeOfCopyTakenUp();
  if (!made) return;
  const text = getCurrentTroubleMessages();
  const details = [...(lacksLastChanges() ? [text.lastChangesMissing] : []), text.copyTakenUpDetail];
  const message = text.copyTakenUpMessage({ made });
  await dialog.showMessageBox({ type: 'warning', message, detail: details.join('\n\n') });
}
