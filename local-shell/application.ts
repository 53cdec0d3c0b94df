// The application that runs in this shell, as its package.json and the command line describe it.
import { existsSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { commandLine } from './commandLine.ts';
import { localeFrom } from './locale.ts';

interface Description {
  readonly name?: string;
  readonly productName?: string;
  readonly version?: string;
  readonly main?: string;
}

/** The folder with the resources of a packed application, which needs no argument to be found. */
const resources = process.env.KIVOMA_RESOURCES;
const named = process.argv.slice(1).find((argument) => !argument.startsWith('-')) ?? '.';
const given = resources ? path.resolve(resources, 'app.asar') : path.resolve(named);
const isFolder = existsSync(path.join(given, 'package.json'));
const description: Description = isFolder
  ? JSON.parse(readFileSync(path.join(given, 'package.json'), 'utf8'))
  : {};

export const application = {
  resources,
  folder: isFolder ? given : path.dirname(given),
  mainFile: isFolder ? path.join(given, description.main ?? 'index.js') : given,
  name: description.productName ?? description.name ?? 'Electron',
  version: description.version ?? '0.0.0',
  locale: localeFrom(commandLine.getSwitchValue('lang'), process.env),
};
