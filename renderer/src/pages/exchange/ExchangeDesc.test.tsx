import { render } from '@testing-library/react';
import { expect, test } from 'vitest';
import { i18n } from '#page/config/i18n.ts';
import { ExchangeDesc } from './ExchangeDesc.tsx';

test.each([
  { baseCode: '', says: ['$1 USD', 'against 1 US dollar (USD).'] },
  { baseCode: 'eur', says: ['€1 EUR', 'against 1 EUR.'] },
])('the base "$baseCode" reads $says', async ({ baseCode, says }) => {
  await i18n.changeLanguage('en');
  const text = render(<ExchangeDesc baseCode={baseCode} />).container.textContent;
  expect(says.filter(part => text.includes(part))).toEqual(says);
});
