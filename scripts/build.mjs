/*
 * Runs `install` before the build and hands a failed build to `ended`.
 */
import { build, ended, install } from './tools.mjs';

install();
await build({ sizes: true }).catch(ended);
