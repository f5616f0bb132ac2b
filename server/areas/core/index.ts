/*
 * Registers lists that are the same for every customer, along with the caller's own IP address.
 * The handlers don't read or write the store.
 */
import { notificationChannels } from '../../../src/app/core/channels.model.ts';
import { videoPlayers } from '../../../src/app/shared/html/video-players.model.ts';
import type { Area } from '../../platform/area.ts';
import { Refusal } from '../../platform/refusal.ts';
import { countries } from './countries.service.ts';
import { languages } from './lists.service.ts';

/** The fixed lists that all areas use. */
export const coreArea: Area = {
  name: 'core',
  setUp(server) {
    server.open('GET', '/ip', {}, ({ http }) => ({ ip: http.ip }));
    server.get('/country/getCountryList', 'everyone', () => countries);
    server.get('/languageOpen/getLanguageList', 'everyone', () => languages);
    server.get('/customerMessage/fetchAllNotificationType', 'everyone', () => notificationChannels);
    server.post('/language/translate', 'everyone', () => new Refusal(501, "This server can't translate"));
    // Adds the video players to the sources that the content security policy permits in frames, so
    // that pages can embed them.
    server.policy.allow({ 'frame-src': videoPlayers });
  },
};
