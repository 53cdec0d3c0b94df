// What the tests of the whole application need before they start.
import { buildWhenChanged } from './build.ts';

export const setup = buildWhenChanged;
