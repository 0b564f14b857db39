/*
 * Renders the list within its query, toast and confirm providers, ticks every conversation, then
 * renders it again with one fewer. The number in the select-all box shows whether the picks follow
 * the list.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import type { SessionMeta } from '#bridge/agent.ts';
import type { AsyncData } from '#page/api/useAsyncData.ts';
import { ConfirmProvider } from '#page/components/useConfirm.tsx';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { SessionList } from './SessionList.tsx';

const read = <Item,>(data: Item[]) => ({ data, loading: false, error: null }) as AsyncData<Item[]>;
const session = (id: string) =>
  ({ id, title: `Chat ${id}`, engine: 'claude', groupId: null, updatedAt: 1 }) as SessionMeta;

test('a conversation that is deleted elsewhere is picked no more', async () => {
  await i18n.changeLanguage('en');
  // The actions hook takes these two objects apart on render, so they must exist before it. They
  // can stay empty because the test deletes and moves nothing.
  Object.assign(window, { qan: { agent: { sessions: {}, groups: {} } } });
  const nothing = () => {};
  const client = new QueryClient();
  // The tree and the client stay the same between calls, so a rerender keeps the picking mode and
  // its ticks and changes just the sessions.
  const list = (...ids: string[]) => (
    <QueryClientProvider client={client}>
      <ToastProvider>
        <ConfirmProvider>
          <SessionList
            sessions={read(ids.map(session))}
            groups={read([])}
            activeId={null}
            runningIds={[]}
            engines={[]}
            onOpen={nothing}
            onNewChat={nothing}
            refresh={nothing}
          />
        </ConfirmProvider>
      </ToastProvider>
    </QueryClientProvider>
  );
  const { rerender } = render(list('a', 'b'));
  fireEvent.click(screen.getByRole('button', { name: 'Batch delete' }));
  const all = screen.getByRole('checkbox', { name: /Select all/ });
  fireEvent.click(all);
  expect(all.textContent).toContain('2');
  rerender(list('b'));
  // Nobody has clicked since: a and b were picked, a has left the list, and b alone is counted.
  expect(all.textContent).toContain('1');
});
