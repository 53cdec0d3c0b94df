// Electron loads this before the application. Its dialogs then take their answers from the list that is in
// `KIVOMA_DIALOG_ANSWERS`, and keep a record, as those of the local shell do: none waits for a person.
const { dialog } = require('electron');

const answers = JSON.parse(process.env.KIVOMA_DIALOG_ANSWERS ?? '[]');
const shown = [];

/** Every dialog may be given its window first. */
function answerTo(kind, given) {
  const options = given.at(-1);
  shown.push({ kind, options });
  const answer = answers.shift();
  if (answer === undefined) throw new Error(`Nobody answers this ${kind} dialog: ${JSON.stringify(options)}`);
  return { answer, options };
}

function responseTo(given) {
  const { answer, options } = answerTo('message', given);
  return typeof answer === 'string' ? options.buttons.indexOf(answer) : (answer ?? options.cancelId ?? 0);
}

Object.assign(dialog, {
  answers,
  shown,
  async showOpenDialog(...given) {
    const { answer } = answerTo('open', given);
    return { canceled: answer === null, filePaths: answer ?? [] };
  },
  async showSaveDialog(...given) {
    const { answer } = answerTo('save', given);
    return { canceled: answer === null, filePath: answer ?? '' };
  },
  showMessageBox: async (...given) => ({ response: responseTo(given), checkboxChecked: false }),
  showMessageBoxSync: (...given) => responseTo(given),
  showErrorBox(title, message) {
    shown.push({ kind: 'message', options: { title, message } });
    console.error(`${title}\n${message}`);
  },
});
