import { build, ended, install } from './tools.mjs';

install();
await build().catch(ended);
