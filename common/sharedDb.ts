import { isPort } from './isPort.ts';

/** The code of the first rule that a connection breaks. */
export type SharedDbProblem = 'host' | 'port' | 'user' | 'password' | 'passwordChars' | 'nameChars';

// They end or escape a value in the engine's connection settings.
const RESERVED = /[,\s'\\]/;

/** Whether a team's database can be reached with these values at all; null when nothing speaks against it. */
export function validateSharedDbConnection(connection: {
  host: string;
  port: number;
  user: string;
  database: string;
  password: string;
}): SharedDbProblem | null {
  const { port, password } = connection;
  // Pasted along with a name, blanks around it are left out.
  const [host, user, database] = [connection.host.trim(), connection.user.trim(), connection.database.trim()];
  if (!host) return 'host';
  if (!isPort(port)) return 'port';
  if (!user) return 'user';
  if (!password) return 'password';
  if (RESERVED.test(password)) return 'passwordChars';
  if (RESERVED.test(user) || RESERVED.test(database)) return 'nameChars';
  return null;
}
