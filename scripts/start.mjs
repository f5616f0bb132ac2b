// npm start [-- --reset]: installs, builds and starts the local server with sample data.
import { build, ended, install, start } from './tools.mjs';

install();
await build().catch(ended);
const server = start('node', ['server/main.ts', ...process.argv.slice(2)]);
server.once('exit', (code) => process.exit(code ?? 0));
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => server.kill(signal));
