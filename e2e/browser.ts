import { existsSync } from 'node:fs';

import type { LaunchOptions } from '@playwright/test';

const unwanted = [
  // Each new window would load two pages for its address bar, which cost as much time as the console does.
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
  // Chromium reads only the last list, so ours repeats what matters of Playwright's: for its own work …
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'AvoidCorsURLLoaderRestartOnRedirect',
  'DestroyProfileOnBrowserClose',
  'HttpsFirstBalancedModeAutoEnable',
  'HttpsUpgrades',
  'PaintHolding',
  'SuppressFullscreenFromUnfocusedView',
  'ThirdPartyStoragePartitioning',
  // … and against calls to other hosts.
  'AimEnabled',
  'LensOverlay',
  'MediaRouter',
  'NetworkTimeServiceQuerying',
  'OptimizationHints',
  'PreconnectToSearch',
];

/** The browser of the tests and of the bench. */
export const launchOptions: LaunchOptions = {
  executablePath:
    process.env['CHROMIUM'] ??
    ['/usr/bin/chromium', '/usr/bin/chromium-headless-shell'].find((path) => existsSync(path)),
  args: ['--disable-quic', `--disable-features=${unwanted.join()}`],
};
