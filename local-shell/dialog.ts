/*
 * Answers an application's dialogs from a prepared queue or, when that is empty, by asking a
 * person through zenity. The functions that need an answer record their options in `shown` and
 * take the next entry of `answers`. Undefined sends them on to zenity, whose output is brought
 * into the form of a prepared answer, so that both ways end in the same conversion to Electron's
 * result. When the application is driven or has no display, an empty queue is an error instead of
 * a wait without end.
 */
import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { text } from 'node:stream/consumers';
import type {
  Dialog,
  MessageBoxOptions,
  MessageBoxReturnValue,
  OpenDialogOptions,
  OpenDialogReturnValue,
  SaveDialogOptions,
  SaveDialogReturnValue,
} from 'electron';
import { hasDisplay, isDriven } from './display.ts';

type Kind = 'open' | 'save' | 'message';
type Options = OpenDialogOptions | SaveDialogOptions | MessageBoxOptions;
/** Paths, a path, or the number or text of a button, as the dialog asks; null cancels it. */
type Answer = string[] | string | number | null;

/**
 * Used up from the front, one for each dialog that asks. A `null` in it cancels a dialog, which is
 * not the same as having no entry left.
 */
const answers: Answer[] = JSON.parse(process.env.KIVOMA_DIALOG_ANSWERS ?? '[]');
const shown: { kind: Kind; options: Options }[] = [];

/** Every dialog may be given its window first. */
const optionsOf = <Given extends Options>(given: unknown[]) => given.at(-1) as Given;

/** Undefined when a person is to answer. */
function preparedAnswer(kind: Kind, options: Options): Answer | undefined {
  // Recorded before an answer is sought, so a dialog that nobody answers is listed too.
  shown.push({ kind, options });
  const answer = answers.shift();
  if (answer === undefined && (isDriven || !hasDisplay))
    throw new Error(`Nobody answers this ${kind} dialog: ${JSON.stringify(options)}`);
  return answer;
}

/** What the person chose, in a line each; undefined when they cancelled. */
async function ask(flags: string[]): Promise<string[] | undefined> {
  const zenity = spawn('zenity', flags, { stdio: ['ignore', 'pipe', 'ignore'] });
  // Reading starts before the wait for the end, so that output can't fill the pipe and hold zenity
  // up.
  const chosen = text(zenity.stdout);
  // When zenity can't be started, `once` rejects with its error event, and the message about
  // installing it takes that error's place.
  const [code] = await once(zenity, 'close').catch(needsZenity);
  return linesOf(await chosen, code);
}

const needsZenity = (): never => {
  throw new Error('Dialogs need zenity: install it (on Debian: apt-get install zenity)');
};

function linesOf(output: string, code: number | null): string[] | undefined {
  const lines = output.split('\n').filter(Boolean);
  // An extra button prints its label but ends zenity with a code other than 0, so any output
  // counts as a choice. Only a failure without output is a cancellation.
  return code === 0 || lines.length > 0 ? lines : undefined;
}

function fileFlags({ title, defaultPath, filters = [] }: OpenDialogOptions | SaveDialogOptions): string[] {
  return [
    '--file-selection',
    '--separator=\n',
    ...(title ? [`--title=${title}`] : []),
    ...(defaultPath ? [`--filename=${defaultPath}`] : []),
    ...filters.map(({ name, extensions }) => {
      // "png" becomes "*.png", but "*" stays as it is: "*.*" would leave out names without a dot.
      const patterns = extensions.map((extension) => (extension === '*' ? '*' : `*.${extension}`));
      return `--file-filter=${name} | ${patterns.join(' ')}`;
    }),
  ];
}

async function showOpenDialog(...given: unknown[]): Promise<OpenDialogReturnValue> {
  const options = optionsOf<OpenDialogOptions>(given);
  const { properties = [] } = options;
  let paths = preparedAnswer('open', options);
  if (paths === undefined) {
    const flags = fileFlags(options);
    if (properties.includes('openDirectory')) flags.push('--directory');
    if (properties.includes('multiSelections')) flags.push('--multiple');
    paths = (await ask(flags)) ?? null;
  }
  // A prepared answer may be one path or a list; `[paths].flat()` makes a list of either.
  return { canceled: paths === null, filePaths: paths === null ? [] : [paths].flat().map(String) };
}

async function showSaveDialog(...given: unknown[]): Promise<SaveDialogReturnValue> {
  const options = optionsOf<SaveDialogOptions>(given);
  let path = preparedAnswer('save', options);
  if (path === undefined) path = (await ask(['--save', ...fileFlags(options)])) ?? null;
  return { canceled: path === null, filePath: path === null ? '' : String([path].flat()[0]) };
}

/**
 * An empty list counts as none, so there is at least one button and index 0 exists.
 */
const buttonsOf = ({ buttons = [] }: MessageBoxOptions) => (buttons.length > 0 ? buttons : ['OK']);

/**
 * `--switch` takes away zenity's own buttons, which leaves just the extra ones, whose labels
 * `choiceOf` can find again.
 */
function messageFlags(options: MessageBoxOptions): string[] {
  const { title, message, detail } = options;
  return [
    '--question',
    '--switch',
    '--no-markup',
    '--width=420',
    `--title=${title ?? ''}`,
    `--text=${[message, detail].filter(Boolean).join('\n\n')}`,
    ...buttonsOf(options).map((button) => `--extra-button=${button}`),
  ];
}

function choiceOf(options: MessageBoxOptions, answer: Answer | undefined): MessageBoxReturnValue {
  const { cancelId = 0, checkboxChecked = false } = options;
  const button = Array.isArray(answer) ? answer[0] : answer;
  // With the buttons Save, Discard and Cancel, "Discard" gives 1 and a number stands for itself.
  // Null, or no output from zenity, gives `cancelId`. An unknown label gives -1, which the next
  // check refuses.
  const response = typeof button === 'string' ? buttonsOf(options).indexOf(button) : (button ?? cancelId);
  if (!(response in buttonsOf(options)))
    throw new Error(`This dialog has no button ${JSON.stringify(button)}: ${JSON.stringify(options)}`);
  return { response, checkboxChecked };
}

async function showMessageBox(...given: unknown[]): Promise<MessageBoxReturnValue> {
  const options = optionsOf<MessageBoxOptions>(given);
  const prepared = preparedAnswer('message', options);
  // Compared with undefined, since `??` would also ask a person when the prepared answer is null.
  return choiceOf(options, prepared === undefined ? await ask(messageFlags(options)) : prepared);
}

function showMessageBoxSync(...given: unknown[]): number {
  const options = optionsOf<MessageBoxOptions>(given);
  const prepared = preparedAnswer('message', options);
  if (prepared !== undefined) return choiceOf(options, prepared).response;
  // Holds up the whole process until the person has answered, as the caller expects a number and
  // no promise.
  const { stdout, status, error } = spawnSync('zenity', messageFlags(options), { encoding: 'utf8' });
  if (error) needsZenity();
  return choiceOf(options, linesOf(stdout, status)).response;
}

/** Has one button, so it needs no answer in a test; without a display its text goes to the error output. */
function showErrorBox(title: string, message: string): void {
  if (hasDisplay && !isDriven) return void showMessageBoxSync({ type: 'error', title, message });
  shown.push({ kind: 'message', options: { type: 'error', title, message } });
  console.error(`${title}\n${message}`);
}

type Supported = Pick<
  Dialog,
  'showOpenDialog' | 'showSaveDialog' | 'showMessageBox' | 'showMessageBoxSync' | 'showErrorBox'
>;

/**
 * `answers` and `shown` are the very arrays used above: change them in place, as assigning a new
 * array here would not reach the functions.
 */
export const dialog = {
  showOpenDialog,
  showSaveDialog,
  showMessageBox,
  showMessageBoxSync,
  showErrorBox,
  answers,
  shown,
} satisfies Supported & { answers: Answer[]; shown: typeof shown };
