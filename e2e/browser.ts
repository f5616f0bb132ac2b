import { existsSync } from 'node:fs';

import type { LaunchOptions } from '@playwright/test';

const unwanted = [
  // The address bar of each new window would load two pages, which takes as long as loading the console.
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
  // Playwright also sets this option, but Chromium reads only the last one. So the important entries of Playwright are
  // repeated: those that it needs itself …
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'AvoidCorsURLLoaderRestartOnRedirect',
  'DestroyProfileOnBrowserClose',
  'HttpsFirstBalancedModeAutoEnable',
  'HttpsUpgrades',
  'PaintHolding',
  'SuppressFullscreenFromUnfocusedView',
  'ThirdPartyStoragePartitioning',
  // … and those that prevent requests to other hosts.
  'AimEnabled',
  'LensOverlay',
  'MediaRouter',
  'NetworkTimeServiceQuerying',
  'OptimizationHints',
  'PreconnectToSearch',
];

/** The browser for the tests and the measurements (`bench`). */
export const launchOptions: LaunchOptions = {
  executablePath:
    process.env['CHROMIUM'] ??
    ['/usr/bin/chromium', '/usr/bin/chromium-headless-shell'].find((path) => existsSync(path)),
  args: ['--disable-quic', `--disable-features=${unwanted.join()}`],
};
