// Without "no-inline" the page's first download would carry all of them.
const files = import.meta.glob<string>('../../../node_modules/country-flag-icons/3x2/??.svg', {
  eager: true,
  query: '?url&no-inline',
  import: 'default',
});

const byCountry = new Map(Object.entries(files).map(([path, url]) => [path.slice(-6, -4).toLowerCase(), url]));

const placeholder = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 16"><path fill="#a1a1aa" d="M0 0h24v16H0z"/>' +
    '<circle cx="12" cy="8" r="4" fill="none" stroke="#fff" stroke-width="1.5"/></svg>',
)}`;

/** The flag of an ISO 4217 code. Its first two letters name the country; an X begins the currencies of none. */
export function currencyFlag(currency: string): string {
  const code = currency.toLowerCase();
  return (/^[a-wyz]..$/.test(code) && byCountry.get(code.slice(0, 2))) || placeholder;
}
