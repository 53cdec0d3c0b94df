import type { ElectronApplication } from 'playwright-core';
import type { DialogAnswer, ShownDialog } from './launchApplication.ts';

/**
 * Runs in Electron's main process, and needs nothing from outside: gives its dialogs the list of answers and the
 * record that those of the local shell have.
 */
export function answerFromList({ dialog }: { dialog: object }, answers: DialogAnswer[]): void {
  const shown: ShownDialog[] = [];
  const answerTo = (kind: ShownDialog['kind'], given: unknown[]) => {
    const options = given.at(-1) as ShownDialog['options'] & { buttons?: string[]; cancelId?: number };
    shown.push({ kind, options });
    const answer = answers.shift();
    if (answer === undefined)
      throw new Error(`Nobody answers this ${kind} dialog: ${JSON.stringify(options)}`);
    return { answer, options };
  };
  const responseTo = (given: unknown[]) => {
    const { answer, options } = answerTo('message', given);
    return typeof answer === 'string' ? options.buttons?.indexOf(answer) : (answer ?? options.cancelId ?? 0);
  };

  Object.assign(dialog, {
    answers,
    shown,
    showOpenDialog: async (...given: unknown[]) => {
      const { answer } = answerTo('open', given);
      return { canceled: answer === null, filePaths: answer ?? [] };
    },
    showSaveDialog: async (...given: unknown[]) => {
      const { answer } = answerTo('save', given);
      return { canceled: answer === null, filePath: answer ?? '' };
    },
    showMessageBox: async (...given: unknown[]) => ({ response: responseTo(given), checkboxChecked: false }),
    showMessageBoxSync: (...given: unknown[]) => responseTo(given),
    showErrorBox: (title: string, message: string) =>
      shown.push({ kind: 'message', options: { title, message } }),
  });
}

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
