/*
 * Types into ModelSearch, presses Enter and checks which ids are handed to onAdd. The keys go to
 * whatever has focus, so the cases also depend on the field focusing itself.
 */
import { render } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { beforeAll, expect, test, vi } from 'vitest';
import { i18n } from '#page/config/i18n.ts';
import { ModelSearch } from './ModelSearch.tsx';

beforeAll(() => i18n.changeLanguage('en'));

// In turn: part of a listed id, a full id, an unknown id, and one already chosen, which must not
// add its neighbour "gpt-5-mini-fast".
test.each([
  { typed: 'sonn', adds: ['claude-sonnet-4'] },
  { typed: 'gpt-5.1', adds: ['gpt-5.1'] },
  { typed: 'my-own', adds: ['my-own'] },
  { typed: 'gpt-5-mini', adds: [] },
])('"$typed" and Enter adds $adds', async ({ typed, adds }) => {
  const onAdd = vi.fn();
  const Searching = () => {
    // The field is controlled, so typing needs a parent that keeps the text.
    const [search, setSearch] = useState('');
    return (
      <ModelSearch
        search={search}
        onSearch={setSearch}
        catalogue={['gpt-5-mini', 'gpt-5-mini-fast', 'gpt-5.1', 'claude-sonnet-4']}
        isChosen={id => id === 'gpt-5-mini'}
        labelOf={id => id}
        onAdd={onAdd}
      />
    );
  };
  render(<Searching />);
  await userEvent.keyboard(`${typed}{Enter}`);
  expect(onAdd.mock.calls.flat()).toEqual(adds);
});
