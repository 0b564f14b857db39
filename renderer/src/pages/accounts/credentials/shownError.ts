import { i18n } from '#page/config/i18n.ts';

/** Where the texts of a provider's own credential codes stand. */
const SETUP_TEXTS: Record<string, string> = { GCP: 'gcpSetup', OracleCloud: 'ociSetup' };
const CODES = ['invalidConfig', 'invalidKey', 'invalidJson'];

/** What an alert shows of a refused credential: the text of a code, or the error with its details. */
export function shownError(thrown: unknown, providerType: string): Error | string | undefined {
  if (!(thrown instanceof Error)) return undefined;
  const texts = SETUP_TEXTS[providerType];
  return texts && CODES.includes(thrown.message) ? i18n.t(`account:${texts}.${thrown.message}`) : thrown;
}
