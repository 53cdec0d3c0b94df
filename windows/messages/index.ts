export { ask, askForText, type Message, messages, type NamedFile, type Text, tell } from './messages.ts';
