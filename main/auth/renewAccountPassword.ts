import { randomBytes } from 'node:crypto';
import type { Client } from 'pg';
import { queryLocalDatabase } from '../engine/programs/localDatabase.ts';
import { loginOrSignup } from './loginOrSignup.ts';

/** Tables with an e-mail address and what belongs to a password, by their columns' names. */
const ACCOUNT_TABLES = `
  SELECT format('%I.%I', table_schema, table_name) AS name,
    min(format('%I', column_name)) FILTER (WHERE column_name ~* '^e_?mail$') AS email,
    array_agg(format('%I', column_name)) FILTER (WHERE column_name ~* 'passw|salt') AS secrets
  FROM information_schema.columns JOIN information_schema.tables USING (table_schema, table_name)
  WHERE table_type = 'BASE TABLE' AND table_schema NOT IN ('pg_catalog', 'information_schema')
  GROUP BY table_schema, table_name
  HAVING bool_or(column_name ~* '^e_?mail$') AND bool_or(column_name ~* 'passw|salt')`;

/**
 * Gives an account of the local engine another password. The engine alone knows how it keeps them, so a second account is
 * signed up with the new one, and what the engine wrote there is copied. The database is the user's own.
 */
export async function renewAccountPassword(port: number, email: string, password: string): Promise<void> {
  const helper = `password-${randomBytes(6).toString('hex')}@tesvo.local`;
  await loginOrSignup(port, helper, password);
  const copy = async (client: Client) => {
    const { rows } = await client.query<{ name: string; email: string; secrets: string[] }>(ACCOUNT_TABLES);
    for (const { name: table, email: address, secrets } of rows) {
      // What a new account doesn't have, such as the password of a mailbox, stays the user's.
      const values = secrets
        .map(name => `${name} = CASE WHEN helper.${name}::text <> '' THEN helper.${name} ELSE account.${name} END`)
        .join(', ');
      await client.query(
        `UPDATE ${table} AS account SET ${values} FROM ${table} AS helper
          WHERE lower(account.${address}) = lower($1) AND helper.${address} = $2`,
        [email, helper],
      );
      // Something may already hang on it; then it stays.
      await client.query(`DELETE FROM ${table} WHERE ${address} = $1`, [helper]).catch(() => {});
    }
  };
  const databases = await queryLocalDatabase('postgres', client =>
    client.query<{ datname: string }>('SELECT datname FROM pg_database WHERE datallowconn AND NOT datistemplate'),
  );
  for (const { datname } of databases.rows) await queryLocalDatabase(datname, copy);
}
