/*
 * Checks the marks and names of providers, in English, against the real tables and translations.
 * The expected counts follow PROVIDER_NAMES, so a new provider changes them.
 */
import { expect, test } from 'vitest';
import { i18n } from './i18n.ts';
import {
  credFieldLabel,
  customLogo,
  humanizeFieldName,
  locationLabel,
  PROVIDER_NAMES,
  providerLogo,
  providerName,
} from './providers.ts';

await i18n.changeLanguage('en');

test('every provider has a mark of its own, but for entries made by hand', () => {
  const logos = Object.keys(PROVIDER_NAMES).map(code => providerLogo(code)!);
  expect(logos).toHaveLength(22);
  // Custom and CustomCloud share customLogo, so 22 codes give 21 different marks.
  expect(new Set(logos).size).toBe(21);
  expect(providerLogo('CustomCloud')).toBe(customLogo);

  const files = import.meta.glob<string>('./providerLogos/*.svg', { eager: true, query: '?raw', import: 'default' });
  for (const [path, text] of Object.entries(files)) {
    const picture = new DOMParser().parseFromString(text, 'image/svg+xml').documentElement;
    expect(picture.namespaceURI, path).toBe('http://www.w3.org/2000/svg');
    // DOMParser doesn't throw on broken XML; it returns a document with a parsererror element.
    expect(picture.querySelector('parsererror'), path).toBeNull();
  }
});

// 'Oracle Cloud' can only come from the translation, since the table says 'Oracle'. 'constructor'
// must come back as itself, not as an inherited member.
test.each([
  [providerName('OracleCloud'), 'Oracle Cloud'],
  [providerName('SomeNewCloud'), 'SomeNewCloud'],
  [providerName('constructor'), 'constructor'],
  [providerName(undefined), undefined],
  [locationLabel('global'), 'Global'],
  [locationLabel('mars'), 'mars'],
  [credFieldLabel('pass'), 'Password'],
  [credFieldLabel('dataProjectId'), 'Data Project Id'],
  [humanizeFieldName('region2Code'), 'Region2 Code'],
  [humanizeFieldName('s3Bucket'), 'S3 Bucket'],
  [humanizeFieldName('billing__account-id'), 'Billing Account Id'],
  [humanizeFieldName('URLPath'), 'URLPath'],
])('%s reads %s', (label, expected) => expect(label).toBe(expected));
