/** The e-mail address that stands for the user of this machine; the host adds it to the page's address. */
export const userIdentity: string = new URLSearchParams(globalThis.location?.search).get('identity') ?? '';
