// Builds the application when its sources changed, and starts it. Arguments are the application's.
import { buildWhenChanged } from './build.ts';
import { startApplication } from './electron.ts';

await buildWhenChanged();
const application = await startApplication(process.argv.slice(2));
process.on('SIGINT', () => application.kill('SIGINT'));
process.on('SIGTERM', () => application.kill('SIGTERM'));
application.on('exit', (code) => process.exit(code ?? 1));
