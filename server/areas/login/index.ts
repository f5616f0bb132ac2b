import type { Area } from '../../platform/area.ts';
import { changePassword, forgotPassword, passwordPolicy } from './passwords.ts';
import { signIn } from './sign-in.ts';
import { enterCode, sendTestCode } from './two-factor.ts';

export const login: Area = {
  name: 'login',
  setUp(server) {
    server.open('GET', '/employee/login', signIn(server));
    server.open('POST', '/employee/forgotPassword', forgotPassword(server));
    server.open('POST', '/user/testTfaOptions', sendTestCode(server));
    server.open('POST', '/user/tfaCode', enterCode(server));
    server.post('/employee/changePassword', 'everyone', (call) => changePassword(server, call));
    server.get('/security/getPassPolicy/:customerId', 'everyone', passwordPolicy);
  },
};
