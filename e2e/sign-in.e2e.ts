/*
 * Takes users through the login form, the code page, password changes and the sign-out, including
 * the cases where the server is down or has dropped the session. Some tests type everything by
 * hand with the helpers of `server`; others start from `signedInAs` and then disturb the sign-in
 * from outside. They read codes and letters from the running server, stop and start it, and remove
 * sessions or deactivate accounts in its store while a page is open. A second tab of the same
 * `context` shares the browser's storage, whereas `elsewhereAs` provides a page for another user.
 */
import { companies } from '../server/areas/companies/companies.service.ts';
import { sessions, users } from '../server/platform/accounts.ts';
import { expect, samplePassword, test } from './console.ts';

test('staff sign in with password and code, stay signed in, and are signed out when the server says so', async ({
  page,
  server,
}) => {
  await page.goto('/');
  await expect(page).toHaveURL(/\/login\?returnUrl/);
  await server.typePassword(page, 'admin@demo.test', 'wrong');
  await expect(page.getByRole('alert')).toHaveText('Incorrect username or password. Please try again!');
  // After a failure the focus must be back on the button, so that keyboard users can go on from
  // there.
  await expect(page.getByRole('button', { name: 'Login' })).toBeFocused();

  await server.typePassword(page, 'admin@demo.test');
  await page.getByLabel('Enter Code').fill('wrong!');
  await page.getByRole('button', { name: 'Confirm' }).click();
  await expect(page.getByText('This code is wrong')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Confirm' })).toBeFocused();
  await page.getByRole('button', { name: 'Resend' }).click();
  await expect(page.getByText('We have sent you a new code')).toBeVisible();
  await page.getByLabel('Enter Code').fill('wrong!');
  await page.getByRole('button', { name: 'Confirm' }).click();
  await expect(page.getByRole('button', { name: 'Resend' })).toBeVisible();
  // The code is read only after the resend, so the test doesn't hold on to one from before it. Two
  // wrong entries must not keep the right code from working.
  await page.getByLabel('Enter Code').fill(server.code('admin@demo.test'));
  await page.getByRole('button', { name: 'Confirm' }).click();
  await expect(page).toHaveURL(/main\/records/);

  await page.reload();
  await expect(page.getByAltText('Harbour Residences')).toBeVisible();

  // Leaves the console first. Otherwise a request of the open page would show the notice, and the reload would remove it.
  await page.goto('about:blank');
  // The account is changed in the store, past the console, so the browser learns of it with its
  // next request.
  for (const { id } of users(server.local.store).filter(({ username }) => username === 'admin@demo.test')) {
    users(server.local.store).update(id, { active: false });
  }
  await page.goto('/main/records');
  await expect(page.getByText('Authorization Expired')).toBeVisible();
  await expect(page).toHaveURL(/\/login/);
});

test('the first sign-in sets up two-factor codes and leads to a page that the user may open', async ({
  page,
  server,
}) => {
  // The setup can't be reached by its address alone. The `$` makes sure that the page has really
  // gone back to the login.
  await page.goto('/login/setup');
  await expect(page).toHaveURL(/\/login$/);
  await server.typePassword(page, 'new@demo.test');
  await page.getByLabel('Phone').fill('+1 212 555 0188');
  await page.getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByLabel('Enter Code')).toBeVisible();
  // Codes are looked up by where they were sent: here that is the phone number, in the test above
  // the username.
  await page.getByLabel('Enter Code').fill(server.code('+1 212 555 0188'));
  await page.getByRole('button', { name: 'Confirm' }).click();
  await expect(page).toHaveURL(/main\/records/);

  // Empties the browser's local storage instead of using Logout, so that the next user starts from
  // a fresh login form.
  await page.evaluate(() => localStorage.clear());
  await server.signInByHand(page, 'contacts@demo.test');
  // This user has to land on the contacts. The looser pattern used above would match that address
  // too, so the last part is spelled out.
  await expect(page).toHaveURL(/main\/records\/contacts/);
});

test("a forgotten password is replaced by e-mail, and the page says so if the server can't be reached", async ({
  page,
  server,
}) => {
  const accounts = users(server.local.store);
  // The name contains a letter outside ASCII, which must survive the reset request, the letter and
  // the sign-in.
  const username = 'jörg@demo.test';
  accounts.update(accounts.by('username', 'frontdesk@demo.test')[0]!.id, { username });
  await page.goto('/login');
  await page.getByRole('button', { name: 'Reset Password' }).click();
  await expect(page.getByText('Enter your username')).toBeVisible();
  await page.getByLabel('Username').fill(username);
  await page.getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByRole('status')).toHaveText(
    'Password reset. Please check your email for your temporary password',
  );
  // The letter has the password alone on the line after "password is". From "password is", a line
  // break, "Ab3" and another line break, the group yields "Ab3".
  const temporary = /password is\n(\S+)\n/.exec(server.lastLetter(username))![1]!;

  await page.getByRole('button', { name: 'Return to Login' }).click();
  await server.stop();
  await server.typePassword(page, username, temporary);
  await expect(page.getByRole('alert')).toContainText("The server can't be reached");
  await server.start();
  // Nothing is typed again: the form must have kept the name and password through the failed
  // attempt, so that one click is enough after the restart.
  await page.getByRole('button', { name: 'Login' }).click();
  await expect(page).toHaveURL(/login\/authorize/);

  // The session has expired before the code is entered.
  const { store } = server.local;
  // The filter accepts each session, which empties the table. The digits entered next don't
  // matter, because the sign-in they belong to is gone.
  for (const { id } of sessions(store).filter(() => true)) sessions(store).remove(id);
  await page.getByLabel('Enter Code').fill('123456');
  await page.getByRole('button', { name: 'Confirm' }).click();
  await expect(page.getByRole('alert')).toContainText('Your sign-in has expired');
  await expect(page.getByLabel('Password')).toBeVisible();
});

test('a new password is saved once, even if Enter is pressed several times', async ({ page, server, signedInAs }) => {
  // Some browsers need this long to hash a password.
  await page.addInitScript(() => {
    // `digest` must be called on `crypto.subtle`, so it is bound before being replaced. The init
    // script runs before the page's own scripts, which therefore get the slow version, with 30 ms
    // added per call.
    const digest = crypto.subtle.digest.bind(crypto.subtle);
    crypto.subtle.digest = (...asked) => new Promise((resolve) => setTimeout(() => resolve(digest(...asked)), 30));
  });
  await signedInAs('frontdesk@demo.test');
  await page.getByRole('button', { name: 'Account' }).click();
  await page.getByRole('button', { name: 'Reset Password' }).click();
  let sent = 0;
  await page.route('**/employee/changePassword/', async (route) => {
    sent += 1;
    // Holding the request back for half a second leaves time for the second Enter while the first
    // save is still under way.
    await new Promise((resolve) => setTimeout(resolve, 500));
    await route.continue();
  });
  await page.getByLabel('Your current password').fill(samplePassword);
  await page.getByLabel('Your new password', { exact: true }).fill('Harbour#2');
  await page.getByLabel('Confirm your new password').fill('Harbour#2');
  await page.keyboard.press('Enter');
  // Hashing delays the request, so the test polls until it has been sent before pressing Enter
  // again.
  await expect.poll(() => sent).toBe(1);
  await page.keyboard.press('Enter');
  await expect(page.getByText('Password Updated !!!')).toBeVisible();
  // Checked again after the success message, when a second request would have been counted.
  expect(sent).toBe(1);

  // Reaching the code page proves that the new password was accepted.
  await page.goto('/login');
  await server.typePassword(page, 'frontdesk@demo.test', 'Harbour#2');
  await expect(page).toHaveURL(/login\/authorize/);
});

test('an open tab switches to the new user when somebody else signs in', async ({
  context,
  page,
  server,
  signedInAs,
}) => {
  await signedInAs('admin@demo.test');
  const beside = await context.newPage();
  await server.signInByHand(beside, 'admin@other.test');
  // The first tab isn't touched after the other sign-in, so it must notice the new user by itself
  // and show the logo of that user's customer.
  await expect(page.getByAltText('Alpine Student Living')).toBeVisible();
  await page.getByRole('navigation', { name: 'Areas' }).getByRole('link', { name: 'Chat' }).click();
  await expect(page).toHaveURL(/main\/internal-chat/);
});

test("an expired sign-in doesn't lose input, and the next sign-in leads back to the page", async ({
  context,
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  await signedInAs('manager@demo.test', { at: '/main/manage/company/update/5' });
  await page.getByLabel('Discount %').fill('12.5');
  // The input is made before the sessions are removed. The page finds out only when it tries to
  // save.
  for (const { id } of sessions(store).filter(() => true)) sessions(store).remove(id);
  const save = page.getByRole('button', { name: 'Submit' });
  await save.click();
  await expect(page.getByText('You are signed out. Sign in again in another tab')).toBeVisible();
  await expect(page.getByLabel('Discount %')).toHaveValue('12.5');

  const beside = await context.newPage();
  await server.signInByHand(beside, 'manager@demo.test');
  // The sign-in in the second tab must also clear the notice in the first one, without a reload
  // that would lose the input.
  await expect(page.getByText('You are signed out')).toBeHidden();
  await save.click();
  await expect(page.getByText('Company Updated')).toBeVisible();
  // The amount is stored as text, so it is compared with the string that was typed.
  expect(companies(store).get(5)!.discountAmount).toBe('12.5');

  // Waits until the form has given way to the list. If the logout came earlier, the page to return
  // to would still be the form of company 5.
  await page.waitForURL('**/manage/company');
  await beside.getByRole('button', { name: 'Account' }).click();
  await beside.getByRole('button', { name: 'Logout' }).click();
  await expect(page).toHaveURL(/\/login$/);
  await server.signInOnPage(page, 'manager@demo.test');
  // The login address carried no parameters this time, yet the sign-in must lead back to the list.
  await expect(page).toHaveURL(/\/manage\/company$/);
});

test('the event connection is restored after a server restart and ends with the sign-out', async ({
  page,
  server,
  signedInAs,
}) => {
  await signedInAs('admin@demo.test');
  const { id } = users(server.local.store).by('username', 'admin@demo.test')[0]!;
  // Goes through `server.local` on each call, so that after the restart the question is put to
  // what the server holds then.
  const online = () => server.local.events.isOnline(id);
  await expect.poll(online).toBe(true);
  await page.waitForLoadState('networkidle');
  await server.stop();
  await server.start();
  // Nothing is done on the page between the stop and this check, so it must have connected again
  // by itself.
  await expect.poll(online).toBe(true);
  await page.getByRole('button', { name: 'Account' }).click();
  await page.getByRole('button', { name: 'Logout' }).click();
  await expect.poll(online).toBe(false);
});

test('codes can be sent by e-mail from the first sign-in on, and Back shows neither a used code nor the login form', async ({
  page,
  server,
}) => {
  await page.goto('/login');
  // The spaces around the name are intended: the sign-in must succeed in spite of them.
  await page.getByLabel('Username').pressSequentially(' new@demo.test ');
  await page.getByLabel('Password').fill(samplePassword);
  await page.getByRole('button', { name: 'Login' }).click();
  // Serves both the setup at the first sign-in and the later change in the settings. The code is
  // looked up by the address just entered, so the second call confirms the new one.
  const chooseMail = async (address: string) => {
    await page.getByRole('combobox', { name: 'Preference' }).click();
    await page.getByRole('option', { name: 'Email' }).click();
    await page.getByRole('textbox', { name: 'Email' }).fill(address);
    await page.getByRole('button', { name: 'Submit' }).click();
    await expect(page.getByLabel('Enter Code')).toBeVisible();
    await page.getByLabel('Enter Code').fill(server.code(address));
    await page.getByRole('button', { name: 'Confirm' }).click();
  };
  await chooseMail('nora@home.test');
  await expect(page).toHaveURL(/main\/records/);

  await page.getByRole('button', { name: 'Account' }).click();
  await page.getByRole('button', { name: 'User Settings' }).click();
  await page.getByRole('button', { name: 'Set TFA Preference' }).click();
  await chooseMail('nora@work.test');
  // The page gives no sign that the test could wait for, so it polls the store until the new
  // address has arrived.
  await expect
    .poll(() => users(server.local.store).by('username', 'new@demo.test')[0]!.tfaEmail)
    .toBe('nora@work.test');

  await page.goBack();
  await expect(page).toHaveURL(/main\/records/);
  // The address alone could change without the console being drawn, so the navigation has to be
  // there as well.
  await expect(page.getByRole('navigation', { name: 'Areas' })).toBeVisible();
});

test('a user without a connection can still sign out, and leaves no unsent input for the next user', async ({
  elsewhereAs,
  page,
  server,
  signedInAs,
}) => {
  const at = '/main/internal-chat';
  const [colleague] = await Promise.all([
    elsewhereAs('admin@demo.test', { at }),
    signedInAs('frontdesk@demo.test', { at }),
  ]);
  // Both pages must have the group open before the server stops, because nothing can be loaded
  // after that.
  for (const each of [page, colleague]) {
    await each.locator('internal-chat-tab').getByText('Front Desk').first().click();
    await expect(each.getByRole('textbox', { name: 'Enter Chat' })).toBeVisible();
  }
  await page.waitForLoadState('networkidle');
  await server.stop();
  await page.getByRole('textbox', { name: 'Enter Chat' }).fill('Too late');
  await page.getByRole('button', { name: /send/i }).click();
  // Makes sure that the message is really waiting in the browser before the user signs out.
  await expect(page.getByText('Sending')).toBeVisible();
  await page.getByRole('button', { name: 'Account' }).click();
  await page.getByRole('button', { name: 'Logout' }).click();
  // Signing out also deletes the unsent message.
  await page.getByRole('button', { name: 'Leave' }).click();
  await expect(page).toHaveURL(/\/login$/);

  await server.start();
  await server.signInOnPage(page, 'manager@demo.test');
  await page.getByRole('navigation', { name: 'Areas' }).getByRole('link', { name: 'Chat' }).click();
  await page.locator('internal-chat-tab').getByText('Front Desk').first().click();
  await page.getByRole('textbox', { name: 'Enter Chat' }).fill('In time');
  await page.getByRole('button', { name: /send/i }).click();
  const lines = colleague.locator('app-chat-message');
  // The order matters: once the later message has arrived, an earlier one left in the browser
  // would have had its chance to be sent. Checked first, the count of zero would hold at once.
  await expect(lines.last()).toContainText('In time');
  await expect(lines.filter({ hasText: 'Too late' })).toHaveCount(0);
});
