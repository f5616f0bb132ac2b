/*
 * Connects the paths for signing in, for codes and for passwords to their handlers. Signing in
 * takes two steps: the login starts a session at the 'code' stage, and tfaCode completes it.
 */
import type { Area } from '../../platform/area.ts';
import { changeForm, changePassword, forgotForm, forgotPassword, passwordPolicy } from './passwords.ts';
import { signIn, signInForm } from './sign-in.ts';
import { addressForm, codeForm, enterCode, sendTestCode } from './two-factor.ts';

export const loginArea: Area = {
  name: 'login',
  setUp(server) {
    // signIn runs once here, so its count of failed attempts lasts across requests.
    server.open('GET', '/employee/login', signInForm, signIn(server));
    server.open('POST', '/employee/forgotPassword', forgotForm, forgotPassword(server));
    server.open('POST', '/user/testTfaOptions', addressForm, sendTestCode(server));
    server.open('POST', '/user/tfaCode', codeForm, enterCode(server));
    server.post('/employee/changePassword', 'everyone', changeForm, changePassword(server));
    server.get('/security/getPassPolicy/:customerId', 'everyone', passwordPolicy);
  },
};
