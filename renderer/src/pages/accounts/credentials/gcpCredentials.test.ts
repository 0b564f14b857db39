import { expect, test } from 'vitest';
import { buildGcpCredentials, createGcpUpdateDraft, parseGcpKey } from './gcpCredentials.ts';

const key = {
  type: 'service_account',
  project_id: 'larkfield',
  private_key: '-----BEGIN PRIVATE KEY-----\nabc\n-----END PRIVATE KEY-----\n',
  client_email: 'bills@larkfield.iam.gserviceaccount.com',
  note: 'Größe',
};
const keyText = `\uFEFF${JSON.stringify(key, null, 2)}`;

test.each([
  ['a cut file', keyText.slice(0, -3), 'invalidJson'],
  ['a list', '[]', 'invalidKey'],
  ['null', 'null', 'invalidKey'],
  ['a user login', JSON.stringify({ ...key, type: 'authorized_user' }), 'invalidKey'],
  ['an address elsewhere', JSON.stringify({ ...key, client_email: 'a@larkfield.test' }), 'invalidKey'],
  ['another kind of key', JSON.stringify({ ...key, private_key: '-----BEGIN RSA PRIVATE KEY-----' }), 'invalidKey'],
])('%s is no service account key', (_, text, code) => {
  expect(() => parseGcpKey(text)).toThrow(code);
});

test.each([
  ['a table', { dataProjectId: ' bills ', datasetName: 'export', tableName: 'daily' }],
  ['a whole path', { dataProjectId: 'x', tableName: 'bills.export.daily' }],
  ['a path as the console copies it', { tableName: ' `bills.export.daily` ' }],
])('%s names where the costs are', (_, source) => {
  const sent = buildGcpCredentials({ key: keyText, ...source });
  const bytes = Uint8Array.from(atob(sent['key']!), byte => byte.charCodeAt(0));
  expect(new TextDecoder().decode(bytes)).toBe(JSON.stringify(key));
  expect(sent).toMatchObject({
    serviceAccount: key.client_email,
    projectId: 'larkfield',
    dataProjectId: 'bills',
    datasetName: 'export',
    tableName: 'daily',
  });
});

test('half a path and an emptied billing project are refused', () => {
  const build = (source: object) => () => buildGcpCredentials({ key: keyText, datasetName: 'export', ...source });
  expect(build({ tableName: 'export.daily' })).toThrow('complete project.dataset.table path');
  expect(build({ tableName: 'daily', dataProjectId: '' })).toThrow('missingSource');
});

test('stored credentials are entered again without their secrets', () => {
  const draft = createGcpUpdateDraft({
    key: '******',
    serviceAccount: 'a',
    projectId: 'larkfield',
    tableName: 'daily',
  });
  expect(draft).toMatchObject({ key: '', projectId: '', dataProjectId: 'larkfield', tableName: 'daily' });
});
