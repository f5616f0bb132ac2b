import type { ConfigService } from '../core/config.service';

/** The customer counts the days of a stay, not its nights. */
export const countsDays = (config: ConfigService): boolean => config.isOn('UI_GUESTMANAGER_NUMBEROFDAYS');
