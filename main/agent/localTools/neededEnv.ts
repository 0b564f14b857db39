const ANYWHERE =
  'PATH HOME USER LOGNAME SHELL TERM TZ LANG LC_ALL LC_CTYPE TMPDIR TMP TEMP NODE_EXTRA_CA_CERTS SSL_CERT_FILE SSL_CERT_DIR';
const ON_WINDOWS =
  'SYSTEMROOT SYSTEMDRIVE WINDIR COMSPEC PATHEXT USERNAME USERPROFILE HOMEDRIVE HOMEPATH APPDATA LOCALAPPDATA PROGRAMDATA PROGRAMFILES PROGRAMFILES(X86)';
const NEEDED = new Set(`${ANYWHERE} ${ON_WINDOWS}`.split(' '));

type Env = Record<string, string | undefined>;

/**
 * The part of an environment that a program may have: what every program needs, and what `isOwn` says is its own. Keys
 * of other programs and settings that lead elsewhere are left out. Names are compared in capitals.
 */
export const neededEnv = (env: Env, isOwn: (name: string) => boolean): Env =>
  Object.fromEntries(
    Object.entries(env).filter(([name]) => NEEDED.has(name.toUpperCase()) || isOwn(name.toUpperCase())),
  );
