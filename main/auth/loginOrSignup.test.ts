import { expect, test } from 'vitest';
import { startHttpServer, type TestAnswer } from '../testing/startHttpServer.ts';
import { fullNameFromEmail, loginOrSignup } from './loginOrSignup.ts';

test.each([
  ['mary-jane.doe@example.com', 'Mary Jane Doe'],
  ['a__b', 'A B'],
  ['1st.user@x', '1st User'],
  ['jörg@x', 'Jörg'],
  ['@x', 'Desktop User'],
])('%s is called %s', (email, name) => {
  expect(fullNameFromEmail(email)).toBe(name);
});

const tokens = { accessToken: 'a', refreshToken: 'r' };

test.each<{ case: string; answers: TestAnswer['body'][]; result: object; created: boolean }>([
  { case: 'a new account', answers: [{ code: 2001 }, { code: 0, data: tokens }], result: tokens, created: true },
  {
    case: 'an account that somebody created meanwhile',
    answers: [{ code: 2001 }, { code: 2002 }, { code: 0, data: tokens }],
    result: tokens,
    created: false,
  },
  {
    case: 'a wrong password',
    answers: [{ code: 2003, error: { message: 'No' } }],
    result: { message: 'No', code: 2003 },
    created: false,
  },
  { case: 'half a session', answers: [{ code: 0, data: { accessToken: 'a' } }], result: { code: 0 }, created: false },
  {
    case: 'a web page',
    answers: ['<html>'],
    result: { message: 'Non-JSON response (200) from /v1/qan/login: <html>' },
    created: false,
  },
])('signing in meets $case', async ({ answers, result, created }) => {
  const left = [...answers];
  const engine = await startHttpServer(() => ({ body: left.shift() }));
  let isNew = false;
  const outcome = await loginOrSignup(engine.port, 'ann@x', 'secret', { onCreated: () => (isNew = true) }).catch(
    (error: Error) => error,
  );
  expect(outcome).toMatchObject(result);
  expect([isNew, left]).toEqual([created, []]);
  await engine.stop();
});
