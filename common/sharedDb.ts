import { isPort } from './isPort.ts';

/** The code of the first rule that a connection breaks. */
export type SharedDbProblem = 'host' | 'port' | 'user' | 'password' | 'passwordChars' | 'nameChars' | 'memberEmail';

// They end or escape a value in the engine's connection settings.
const RESERVED = /[,\s'\\]/;

/** An e-mail address by which engines know a user. */
export const isAddress = (email: string): boolean => /^[^\s@]+@[^\s@]+$/.test(email);

/** Whether a team's database can be reached with these values at all; null when nothing speaks against it. */
export function validateSharedDbConnection(connection: {
  host: string;
  port: number;
  user: string;
  database: string;
  password: string;
  memberEmail?: string | undefined;
}): SharedDbProblem | null {
  const { port, password, memberEmail = '' } = connection;
  // Pasted along with a name, blanks around it are left out.
  const [host, user, database, email] = [connection.host, connection.user, connection.database, memberEmail].map(text =>
    text.trim(),
  ) as [string, string, string, string];
  if (!host) return 'host';
  if (!isPort(port)) return 'port';
  if (!user) return 'user';
  if (!password) return 'password';
  if (RESERVED.test(password)) return 'passwordChars';
  if (RESERVED.test(user) || RESERVED.test(database)) return 'nameChars';
  if (email && !isAddress(email)) return 'memberEmail';
  return null;
}
