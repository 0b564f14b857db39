import { act, fireEvent, render, screen } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { WorkspaceProvider } from '#page/app/context/WorkspaceContext.tsx';
import { i18n } from '#page/config/i18n.ts';
import { fakeBridge } from '#page/dev/fakeBridge.ts';
import { AddWorkspaceDialog } from './AddWorkspaceDialog.tsx';

beforeEach(async () => {
  await i18n.changeLanguage('en');
});

async function open() {
  const host = fakeBridge({
    'workspace.list': [],
    'workspace.testDraftConnection': { ok: true, fingerprint: 'seen' },
    'workspace.add': (input: object) => ({ id: 'new', type: 'remote', ...input }),
  });
  window.qan = host.qan;
  const onClose = vi.fn();
  await act(async () => {
    render(
      <WorkspaceProvider>
        <AddWorkspaceDialog open onClose={onClose} />
      </WorkspaceProvider>,
    );
  });
  return { onClose, last: (method: string) => host.calls.findLast(([called]) => called === method)!.slice(1) };
}
const press = (name: string) => act(async () => fireEvent.click(screen.getByRole('button', { name })));
const type = (label: string, value: string) => fireEvent.change(screen.getByLabelText(label), { target: { value } });
async function choose(select: string, option: string) {
  await act(async () => fireEvent.keyDown(screen.getByRole('combobox', { name: select }), { key: 'ArrowDown' }));
  await act(async () => fireEvent.keyDown(screen.getByRole('option', { name: option }), { key: 'Enter' }));
}

test('the test tries exactly what is added, with nothing that was typed for another kind of route', async () => {
  const { last, onClose } = await open();
  type('Console URL', ' https://fernhill.test?from=mail#top ');
  await choose('Mode', 'HTTP proxy');
  type('Host', 'proxy');
  type('Password', 'of the proxy');
  await act(async () => fireEvent.click(screen.getByLabelText('Skip TLS certificate verification')));
  await choose('Mode', 'None');
  await press('Test connection');
  expect(last('workspace.testDraftConnection').slice(0, 2)).toEqual(['https://fernhill.test', { kind: 'none' }]);

  await choose('Mode', 'SSH tunnel (opened by the app)');
  type('Username', 'ops');
  type('Or paste the private key', 'a key');
  await choose('SSH authentication', 'Password');
  type('Password', 'of the bastion');
  await press('Test connection');
  await press('Add');
  const [input, secrets] = last('workspace.add');
  expect(input).toMatchObject({
    name: 'https://fernhill.test',
    baseUrl: 'https://fernhill.test',
    proxy: { kind: 'ssh', host: 'proxy', port: 22, sshAuth: 'password', hostFingerprint: 'seen' },
  });
  // The host takes only what the chosen way of signing in needs.
  expect(secrets).toEqual({ password: 'of the bastion', keyContent: 'a key' });
  expect(onClose).toHaveBeenCalled();
});

test.each(['qan.fernhill.test', 'ftp://fernhill.test', 'https://ann:secret@fernhill.test'])(
  '%s is no address to add',
  async address => {
    await open();
    type('Console URL', address);
    expect(screen.getByRole<HTMLButtonElement>('button', { name: 'Add' }).disabled).toBe(true);
    expect(screen.getByRole('alert').textContent).toMatch(/^A web address begins with/);
  },
);
