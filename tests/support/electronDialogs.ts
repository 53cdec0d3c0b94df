import type { ElectronApplication } from 'playwright-core';

/** The next message stays open until the returned function is called, which presses the button of that number. */
export async function holdNextMessage(
  app: ElectronApplication,
  response: number,
): Promise<() => Promise<void>> {
  const answer = await app.evaluateHandle(({ dialog }, button) => {
    const { showMessageBox } = dialog;
    const held = Promise.withResolvers<{ response: number; checkboxChecked: boolean }>();
    dialog.showMessageBox = () => {
      dialog.showMessageBox = showMessageBox;
      return held.promise;
    };
    return () => held.resolve({ response: button, checkboxChecked: false });
  }, response);
  return () => answer.evaluate((press) => press());
}
