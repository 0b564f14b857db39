import { act, fireEvent, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { beforeAll, expect, test } from 'vitest';
import { i18n } from '#page/config/i18n.ts';
import type { CredentialValues } from './CredentialValues.ts';
import { GcpCredentialFields } from './GcpCredentialFields.tsx';

beforeAll(async () => {
  await i18n.changeLanguage('en');
});

const keyOf = (project: string) =>
  JSON.stringify({
    type: 'service_account',
    project_id: project,
    private_key: '-----BEGIN PRIVATE KEY-----\n-----END PRIVATE KEY-----',
    client_email: `bills@${project}.iam.gserviceaccount.com`,
  });

function Form({ preserveSource = false, stored = {} }: { preserveSource?: boolean; stored?: CredentialValues }) {
  const [values, setValues] = useState<CredentialValues>(stored);
  return <GcpCredentialFields values={values} onChange={setValues} preserveSource={preserveSource} />;
}

/** Chooses a key file; what comes back lets its reading end. */
function choose(project: string): () => Promise<void> {
  const reading = Promise.withResolvers<string>();
  const file = new File([], `${project}.json`);
  Object.defineProperty(file, 'text', { value: () => reading.promise });
  fireEvent.change(document.querySelector('input[type="file"]')!, { target: { files: [file] } });
  return () => act(async () => reading.resolve(keyOf(project)));
}

const billingProject = () => screen.getByLabelText<HTMLInputElement>(/Billing project ID/).value;

test('the second key wins over a first one that is still being read, and what was typed meanwhile stays', async () => {
  render(<Form />);
  const endFirst = choose('first');
  const endSecond = choose('second');
  fireEvent.change(screen.getByLabelText(/Dataset name/), { target: { value: 'export' } });
  await endSecond();
  await endFirst();
  expect(screen.getByText('bills@second.iam.gserviceaccount.com')).toBeTruthy();
  expect(screen.getByLabelText<HTMLInputElement>(/Dataset name/).value).toBe('export');
});

test('the billing project follows the key until the user names another; a stored one stays', async () => {
  const { unmount } = render(<Form />);
  for (const project of ['first', 'second']) {
    await choose(project)();
    expect(billingProject()).toBe(project);
    fireEvent.click(screen.getByText('Replace key'));
  }
  fireEvent.change(screen.getByLabelText(/Billing project ID/), { target: { value: 'finance' } });
  await choose('third')();
  expect(billingProject()).toBe('finance');
  unmount();

  render(<Form preserveSource stored={{ key: '', projectId: '', dataProjectId: 'stored' }} />);
  await choose('first')();
  fireEvent.click(screen.getByText('Replace key'));
  await choose('second')();
  expect(billingProject()).toBe('stored');
});
