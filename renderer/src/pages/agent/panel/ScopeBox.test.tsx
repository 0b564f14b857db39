/*
 * Checks in German how the grouping of a view is worded in its chip.
 */
import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { i18n } from '#page/config/i18n.ts';
import { ScopeBox } from './ScopeBox.tsx';

// "unit" and "group" take the words of cost allocation, while a tag is shown by its bare key. The
// scope comes first, and the missing period leaves no empty chip.
test.each([
  { groupBy: 'service', is: 'Service' },
  { groupBy: 'unit', is: 'Kostenstelle' },
  { groupBy: 'group', is: 'Gruppe' },
  { groupBy: 'tag::team', is: 'team' },
])('a view grouped by "$groupBy" reads "$is"', async ({ groupBy, is }) => {
  await i18n.changeLanguage('de');
  const context = { browser: 'DBILL', scope: 'Fernhill', groupBy, currency: 'EUR' } as const;
  const rest = { mode: 'view', onMode: () => {}, hasView: true, report: null, onRemoveReport: () => {} } as const;
  render(<ScopeBox context={context} {...rest} />);
  expect(screen.getAllByRole('listitem').map(chip => chip.textContent)).toEqual(['Fernhill', is]);
});
