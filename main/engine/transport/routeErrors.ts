import { RedirectedError } from '../../redirects.ts';

/**
 * Somebody on the way to an engine said no: a login was refused, or a server isn't the one that was known. Trying again
 * by itself would lock the account or ban the address, so nothing more is sent until the user changes something or asks.
 */
export class RouteRefusedError extends Error {}

// The list that the system trusts is read once in the life of a program.
const UNTRUSTED =
  "The server's certificate isn't signed by an authority that this computer trusts. Add the authority to the system " +
  'and start Tesvo again, or allow unverified certificates for this workspace.';

/** What went wrong and what can be done, by the codes of the system and of the libraries. */
const EXPLANATIONS: Record<string, string> = {
  ERR_INVALID_URL: 'This is no web address. It begins with https:// or http://.',
  ENOTFOUND: 'There is no server of that name. Check the address.',
  EAI_AGAIN: "The server's name could not be looked up. Check the network.",
  ENOENT: 'The key file was not found. Check its path.',
  ECONNREFUSED: 'Nothing answers at that address and port. Check both.',
  ECONNRESET: 'The connection was cut off. Check address, port and route.',
  EHOSTUNREACH: "The server can't be reached from this network.",
  ENETUNREACH: "The server can't be reached from this network.",
  UND_ERR_SOCKET: 'The connection was cut off. Check address, port and route.',
  DEPTH_ZERO_SELF_SIGNED_CERT:
    "The server's certificate is self-signed. Add it to those that the system trusts and start Tesvo again, or allow " +
    'unverified certificates for this workspace.',
  SELF_SIGNED_CERT_IN_CHAIN: UNTRUSTED,
  UNABLE_TO_GET_ISSUER_CERT: UNTRUSTED,
  UNABLE_TO_GET_ISSUER_CERT_LOCALLY: UNTRUSTED,
  UNABLE_TO_VERIFY_LEAF_SIGNATURE: UNTRUSTED,
  CERT_HAS_EXPIRED: "The server's certificate has expired. Whoever runs the server must renew it.",
  CERT_NOT_YET_VALID: "The server's certificate isn't valid yet. Check this computer's clock.",
  ERR_TLS_CERT_ALTNAME_INVALID: "The server's certificate is for another name. Check the address.",
  ERR_SSL_WRONG_VERSION_NUMBER: 'The server does not speak https there. Check address and port.',
};

const isTimeout = ({ name = '', code = '', message = '' }: Partial<NodeJS.ErrnoException>) =>
  /^(?:Timeout|Abort)Error$/.test(name) || /TIMEOUT|TIMEDOUT/.test(String(code)) || /time(?:out|d out)/i.test(message);

/** Why a connection failed, in words for the user. */
export function explainFailure(error: unknown): string {
  const { code, message } = error as NodeJS.ErrnoException;
  if (error instanceof RouteRefusedError || error instanceof RedirectedError) return message;
  const known = EXPLANATIONS[String(code)];
  if (known) return known;
  if (isTimeout(error as Error)) return 'There was no answer in time. Check address, port and route.';
  return message || 'Unable to connect';
}
