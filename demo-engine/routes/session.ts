/*
 * Signs people in and up, renews their access, and shows or changes the signed-in user. Routes
 * marked open serve callers who have no session yet; the others work on the user that the router
 * hands them. Refusals are thrown as EngineError, either with a code of their own or with an HTTP
 * status.
 */
import { z } from 'zod';
import { EngineError, route, type Route } from '../router.ts';
import { sql } from '../sql.ts';
import { addUser, findUser, openSession, passwordFits, renewSession } from '../users.ts';

/**
 * Blanks around the address are dropped, but those in a password count.
 */
const credentials = z.object({ email: z.string().trim().min(1), password: z.string() });

/** Signing in and the signed-in user. */
export const session: Route[] = [
  route('PUT', '/v1/qan/login', { open: true, body: credentials }, async ({ engine, body }) => {
    const user = await findUser(engine.database, body.email);
    if (!user) throw new EngineError('There is no account with this e-mail address', { code: 2001 });
    if (!(await passwordFits(body.password, user.password))) throw new EngineError('Wrong password', { code: 2003 });
    // The state is looked at only after the password has matched, so nobody else learns whether an
    // account is inactive or disabled.
    if (user.state === 'inactive') throw new EngineError('This account is not activated yet', { code: 2007 });
    if (user.state === 'disabled') throw new EngineError('This account is disabled', { code: 2014 });
    return openSession(engine.database, user.id);
  }),

  route(
    'PUT',
    '/v1/qan/signup',
    {
      open: true,
      body: credentials.extend({
        password: z.string().min(8, 'A password needs at least 8 characters'),
        fullName: z.string().default(''),
        language: z.string().default('en'),
      }),
    },
    async ({ engine, body }) => {
      // Without the enterprise setting a new account begins as inactive, and the login above turns
      // it away as long as it stays so.
      const state = engine.settings.enterprise ? 'active' : 'inactive';
      const user = await addUser(engine.database, { ...body, state });
      // addUser itself reports an address that is taken by returning no user, so there is no
      // separate search before it.
      if (!user) throw new EngineError('An account with this e-mail address exists already', { code: 2002 });
      return openSession(engine.database, user.id);
    },
  ),

  route(
    'POST',
    '/v1/qan/refresh-token',
    { open: true, body: z.object({ refreshToken: z.string() }) },
    async ({ engine, body }) => {
      const accessToken = await renewSession(engine.database, body.refreshToken);
      if (!accessToken) throw new EngineError('The session has ended', { status: 401 });
      return { accessToken };
    },
  ),

  route('GET', '/v1/qan/user', {}, ({ user }) => {
    // The fields are picked by name, so whatever else the user record holds stays out of the
    // answer.
    const { id, email, fullName, avatar, language } = user;
    return { user: { id, email, fullName, avatar, language } };
  }),

  route(
    'POST',
    '/v1/qan/user',
    { body: z.object({ language: z.enum(['zh', 'en']) }) },
    async ({ engine, user, body }) => {
      // The row is chosen by the signed-in user's id, never by anything in the body.
      await engine.database.rows(sql`update users set language = ${body.language} where id = ${user.id}`);
    },
  ),

  route('GET', '/v1/qan/site-info', { open: true }, ({ engine }) => ({
    isEnterprise: engine.settings.enterprise,
    version: 'demo',
  })),
];
