/*
 * Signs a user in through the browser on behalf of a client that listens on the same machine. The
 * posted form finds or creates the user, stores the hash of a fresh code together with the
 * client's challenge, and redirects the browser to the client's port with the code. The client
 * then exchanges the code and its verifier for a session, which works only if the verifier hashes
 * to the stored challenge.
 */
import { randomBytes } from 'node:crypto';
import { z } from 'zod';
import type { Engine } from '../engine.ts';
import { EngineError, RawAnswer, route, type Route } from '../router.ts';
import { sql } from '../sql.ts';
import { addUser, findUser, hashOf, openSession, passwordFits } from '../users.ts';

const random = z.string().regex(/^[\w-]{16,128}$/);
/**
 * The port arrives as text in the query, hence the coercion. It is the only part of the redirect's
 * host that a request can choose.
 */
const invitation = z.object({ port: z.coerce.number().int().min(1).max(65_535), state: random, challenge: random });

/** Signing in from a client that runs elsewhere: its browser comes here and leaves with a code for the client. */
export const browserSignIn: Route[] = [
  route('GET', '/desktop-login', { open: true, query: z.unknown() }, () => signInPage()),

  route(
    'POST',
    '/desktop-login',
    { open: true, query: invitation, body: z.object({ email: z.string().trim().min(3), password: z.string() }) },
    async ({ engine, query, body }) => {
      const userId = await signedIn(engine, body);
      // A wrong password, a disabled user and a new password that is too short all end in this one
      // message.
      if (!userId)
        return signInPage('The e-mail address and the password do not fit. A new password needs 8 characters.');
      const code = randomBytes(24).toString('base64url');
      // Only the hash is stored, so the table alone doesn't give a usable code. The database's
      // clock both sets and checks the two minutes.
      await engine.database.rows(sql`
        insert into login_codes (code_hash, challenge, user_id, valid_until)
        values (${hashOf(code)}, ${query.challenge}, ${userId}, now() + interval '2 minutes')`);
      const back = new URLSearchParams({ code, state: query.state });
      // Status 303 makes the browser follow with a GET, so the posted password isn't sent on to
      // the client.
      return new RawAnswer(303, {
        location: `http://127.0.0.1:${query.port}/callback?${back.toString()}`,
        'cache-control': 'no-store',
      });
    },
  ),

  route(
    'POST',
    '/v1/qan/desktop-login/exchange',
    { open: true, body: z.object({ code: z.string(), verifier: z.string() }) },
    async ({ engine, body }) => {
      // Deleting the code is what makes it good for one use, whoever comes second.
      const login = await engine.database.row<{ challenge: string; userId: string }>(sql`
        delete from login_codes where code_hash = ${hashOf(body.code)} and valid_until > now()
        returning challenge, user_id as "userId"`);
      // An unknown, used or expired code leaves `login` undefined, which equals no hash, so it
      // fails just like a wrong verifier. The row is gone by now, so a wrong verifier uses up the
      // code too.
      if (login?.challenge !== hashOf(body.verifier))
        throw new EngineError('The login code is not valid', { status: 400 });
      return openSession(engine.database, login.userId);
    },
  ),
];

/** A new address gets an account at once: whoever tries the demo has none yet. */
async function signedIn(engine: Engine, { email, password }: { email: string; password: string }) {
  const user = await findUser(engine.database, email);
  // The eight-character rule below holds for new users only; a known address is decided here and
  // never reaches the creation step.
  if (user) return user.state !== 'disabled' && (await passwordFits(password, user.password)) ? user.id : undefined;
  if (password.length < 8) return undefined;
  const added = await addUser(engine.database, {
    email,
    password,
    fullName: email.split('@')[0]!,
    language: 'en',
    state: 'active',
  });
  return added?.id;
}

/**
 * `problem` goes into the markup as it is, so callers must pass fixed text. The policy has to name
 * the loopback host as well, because browsers may apply `form-action` to the redirect that follows
 * the post.
 */
function signInPage(problem = ''): RawAnswer {
  // The form posts to its own address, so that the page also works behind the client's reverse proxy.
  return new RawAnswer(
    200,
    {
      'content-type': 'text/html; charset=utf-8',
      'cache-control': 'no-store',
      'content-security-policy':
        "default-src 'none'; style-src 'unsafe-inline'; form-action 'self' http://127.0.0.1:*; frame-ancestors 'none'",
    },
    `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>Sign in</title>
<style>
  body { font: 15px/1.5 system-ui, sans-serif; display: grid; place-items: center; min-height: 90vh; color: #1c2024; }
  form { display: grid; gap: 14px; width: 300px; }
  h1 { font-size: 20px; margin: 0; }
  label { display: grid; gap: 4px; }
  input, button { font: inherit; padding: 8px 10px; border-radius: 8px; border: 1px solid #c4c8cf; }
  button { background: #1c2024; color: #fff; }
  p { margin: 0; }
  .problem { color: #b42318; }
</style>
<form method="post">
  <h1>Sign in to the demo engine</h1>
  <p>An address that is new here gets an account.</p>
  ${problem && `<p class="problem" role="alert">${problem}</p>`}
  <label>E-mail <input name="email" type="email" autocomplete="username" required autofocus></label>
  <label>Password <input name="password" type="password" autocomplete="current-password" required></label>
  <button>Sign in</button>
</form>
</html>`,
  );
}
