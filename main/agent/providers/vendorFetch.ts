import { isRedirect, redirected, type Sent } from '../../redirects.ts';

/**
 * `fetch` for everything that carries a provider's key or a question: an address that the user has entered may lead to
 * somebody else's sign-in page, and neither goes there.
 */
export const vendorFetch: typeof fetch = async (address, init = {}) => {
  const url = new URL(address instanceof Request ? address.url : address);
  let sent: Sent<RequestInit['body']> = { url, method: init.method ?? 'GET', body: init.body };
  for (let redirects = 0; ; redirects++) {
    const response = await fetch(sent.url, { ...init, method: sent.method, body: sent.body, redirect: 'manual' });
    const location = response.headers.get('location');
    if (!isRedirect(response.status) || !location) return response;
    await response.body?.cancel();
    sent = redirected(sent, response.status, location, redirects, "vendor's");
  }
};
