import type { ConfigService } from '../core/config.service';

/** Whether the customer measures a stay in days instead of nights. */
export const countsDays = (config: ConfigService): boolean => config.isOn('UI_GUESTMANAGER_NUMBEROFDAYS');
