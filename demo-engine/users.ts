/*
 * Keeps users and their sessions in the database, and derives what is stored of passwords and
 * tokens. A password is stored as a salted scrypt key, which protect writes and passwordFits
 * checks. A session starts with two random tokens of which the database gets only hashes; a token
 * that comes back is hashed again and looked up by that. The access token ends after an hour and
 * can be replaced for as long as the refresh token lasts.
 */
import { createHash, randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';
import type { Database, Queries } from './database.ts';
import { sql } from './sql.ts';

const derive = promisify(scrypt) as (password: string, salt: Buffer, length: number) => Promise<Buffer>;

export type UserState = 'active' | 'inactive' | 'disabled' | 'password-change';

export type User = { id: string; email: string; fullName: string; avatar: string; language: string; state: UserState };

export type Tokens = { accessToken: string; refreshToken: string };

const refreshDays = 30;

export const newId = (prefix: string) => `${prefix}${randomBytes(9).toString('hex')}`;
/**
 * Without a salt, as the same token has to give the same hash: sessions are found by it.
 */
export const hashOf = (secret: string) => createHash('sha256').update(secret).digest('base64url');

const userColumns = sql`id, email, full_name as "fullName", avatar, language, state`;

/**
 * Finds the address whatever its case, and adds the stored password in the form that passwordFits
 * reads; userColumns leaves it out.
 */
export async function findUser(database: Queries, email: string): Promise<(User & { password: string }) | undefined> {
  return database.row(sql`select ${userColumns}, password from users where lower(email) = lower(${email})`);
}

/** None when the address is taken. */
export async function addUser(
  database: Queries,
  user: { email: string; password: string; fullName: string; language: string; state: UserState },
): Promise<User | undefined> {
  return database.row(sql`
    insert into users (id, email, full_name, language, state, password)
    values (${newId('u')}, ${user.email}, ${user.fullName}, ${user.language}, ${user.state}, ${await protect(user.password)})
    on conflict do nothing
    returning ${userColumns}`);
}

/** What is stored of a password. */
export async function protect(password: string): Promise<string> {
  const salt = randomBytes(16);
  // A dot parts salt and key, as base64url has none: 22 characters, the dot and 43 more make 66.
  return `${salt.toString('base64url')}.${(await derive(password, salt, 32)).toString('base64url')}`;
}

export async function passwordFits(password: string, stored: string): Promise<boolean> {
  const [salt, expected] = stored.split('.').map(part => Buffer.from(part, 'base64url'));
  // The sample data's colleagues have no password and can't sign in.
  if (!salt?.length || !expected?.length) return false;
  // The comparison throws when the lengths differ, so the 32 has to stay equal to that in protect.
  return timingSafeEqual(await derive(password, salt, 32), expected);
}

export async function openSession(database: Queries, userId: string): Promise<Tokens> {
  const tokens = {
    accessToken: randomBytes(32).toString('base64url'),
    refreshToken: randomBytes(32).toString('base64url'),
  };
  // Clears away the ended sessions of all users, not just of this one.
  await database.rows(sql`delete from sessions where refresh_until < now()`);
  await database.rows(sql`
    insert into sessions (user_id, access_hash, refresh_hash, access_until, refresh_until)
    values (${userId}, ${hashOf(tokens.accessToken)}, ${hashOf(tokens.refreshToken)},
      now() + interval '1 hour', now() + make_interval(days => ${refreshDays}))`);
  return tokens;
}

/** Gives the session a new access token; none when the refresh token isn't good any more. */
export async function renewSession(database: Queries, refreshToken: string): Promise<string | undefined> {
  const accessToken = randomBytes(32).toString('base64url');
  // The old access token stops working at once, as its hash is overwritten. The refresh token and
  // its end stay as they are, so a session lasts 30 days at most.
  const renewed = await database.row(sql`
    update sessions set access_hash = ${hashOf(accessToken)}, access_until = now() + interval '1 hour'
    where refresh_hash = ${hashOf(refreshToken)} and refresh_until > now()
    returning user_id`);
  return renewed && accessToken;
}

export async function userOfToken(database: Database, accessToken: string): Promise<User | undefined> {
  return database.row(sql`
    select ${userColumns} from users join sessions on user_id = id
    where access_hash = ${hashOf(accessToken)} and access_until > now()`);
}
