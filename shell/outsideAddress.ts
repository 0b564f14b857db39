const ALLOWED = ['http:', 'https:', 'mailto:'];

/** The address as the user's own programs may get it. Other schemes can start programs or reach files. */
export function outsideAddress(url: string): string {
  const { protocol, href } = new URL(url);
  if (!ALLOWED.includes(protocol)) throw new Error(`Addresses of the kind "${protocol}" are not opened`);
  return href;
}
