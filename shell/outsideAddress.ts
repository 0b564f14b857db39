const ALLOWED = ['http:', 'https:', 'mailto:'];
const MAIL_FIELD = /^(?:to|cc|bcc|subject|body)=/i;

/**
 * The address as the user's own programs may get it. Other schemes can start programs or reach files, as can what some
 * mail programs read out of an address besides the letter itself.
 */
export function outsideAddress(url: string): string {
  const address = new URL(url);
  const { protocol, search } = address;
  if (!ALLOWED.includes(protocol)) throw new Error(`Addresses of the kind "${protocol}" are not opened`);
  if (protocol === 'mailto:') {
    const fields = search.slice(1).split('&');
    address.search = fields.filter(field => MAIL_FIELD.test(field)).join('&');
  }
  return address.href;
}
