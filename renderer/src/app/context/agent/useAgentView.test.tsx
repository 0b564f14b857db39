/*
 * Renders views inside tabs and reads, from panels outside them, what the agent would be told
 * under each tab's key. Both tabs are at the same path, so only the tab's id keeps their entries
 * apart.
 */
import { render, screen } from '@testing-library/react';
import { MemoryRouter } from 'react-router';
import { expect, test } from 'vitest';
import { ShownTabContext } from '../TabsContext.tsx';
import { useCurrentPageScope } from './currentPageScope.ts';
import { useAgentView } from './useAgentView.ts';
import type { ViewContext } from './ViewContext.ts';

const PATH = '/bills/account/1?tab=explorer';

const view = (scope: string): ViewContext => ({ browser: 'ABILL', scope, currency: 'EUR' });

/**
 * Views are nested because React runs a child's effects before its parent's: the outer one, with
 * null, comes last and would wipe the inner one's entry if null cleared it.
 */
function View({ shows, children }: { shows: ViewContext | null; children?: React.ReactNode }) {
  useAgentView(shows);
  return children;
}

function Panel({ tab }: { tab: string }) {
  return <p>{useCurrentPageScope(`${tab}:${PATH}`)?.scope ?? 'nothing'}</p>;
}

test('the agent sees the view of each tab until it closes, and a view with nothing to say hides no other', () => {
  const tabs = (shown: string[], name: string) => (
    <>
      {shown.map(activeId => (
        <MemoryRouter key={activeId} initialEntries={[PATH]}>
          <ShownTabContext value={{ activeId, setMeta: () => undefined, kept: new Map() }}>
            <View shows={null}>
              <View shows={view(`${name} in ${activeId}`)} />
            </View>
          </ShownTabContext>
        </MemoryRouter>
      ))}
      <Panel tab="a" />
      <Panel tab="b" />
    </>
  );
  const { rerender } = render(tabs(['a', 'b'], 'Shop'));
  expect(screen.getByText('Shop in a')).toBeDefined();
  expect(screen.getByText('Shop in b')).toBeDefined();
  // Tab a unmounts and its entry goes; b keeps its key, stays mounted and publishes its new scope.
  rerender(tabs(['b'], 'Web shop'));
  expect(screen.getByText('nothing')).toBeDefined();
  expect(screen.getByText('Web shop in b')).toBeDefined();
});
