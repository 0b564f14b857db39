// What a Google Cloud account reads its costs with: a service account's key, and the table of the billing export.
import type { CredentialValues } from './CredentialValues.ts';
import { toBase64 } from './toBase64.ts';

interface GcpKey {
  /** The key file's JSON without its white space. */
  key: string;
  serviceAccount: string;
  projectId: string;
}

const SERVICE_ACCOUNT_EMAIL = /^[^\s@]+@[^\s@]+\.gserviceaccount\.com$/;
const KEY_BOUNDARIES = ['-----BEGIN PRIVATE KEY-----', '-----END PRIVATE KEY-----'];

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch (cause) {
    throw new Error('invalidJson', { cause });
  }
}

export function parseGcpKey(text: string): GcpKey {
  const content = parseJson(text.replace(/^\uFEFF/, ''));
  if (typeof content !== 'object' || content === null || Array.isArray(content)) throw new Error('invalidKey');
  const { type, client_email, project_id, private_key } = content as Record<string, unknown>;
  if (
    type !== 'service_account' ||
    typeof client_email !== 'string' ||
    !SERVICE_ACCOUNT_EMAIL.test(client_email) ||
    typeof project_id !== 'string' ||
    !project_id.trim() ||
    typeof private_key !== 'string' ||
    !KEY_BOUNDARIES.every(line => private_key.includes(line))
  ) {
    throw new Error('invalidKey');
  }
  return { key: JSON.stringify(content), serviceAccount: client_email, projectId: project_id };
}

type GcpSource = Record<'dataProjectId' | 'datasetName' | 'tableName', string>;

/** The parts of "project.dataset.table", which the provider's console copies between backticks. */
export function parseGcpTablePath(text: string): GcpSource | undefined {
  const path = text.trim();
  const parts = /^([\w-]+)\.([\w-]+)\.([\w-]+)$/.exec(/^`([^`]*)`$/.exec(path)?.[1] ?? path);
  return parts ? { dataProjectId: parts[1]!, datasetName: parts[2]!, tableName: parts[3]! } : undefined;
}

/** What the engine is sent. */
export function buildGcpCredentials(values: CredentialValues): CredentialValues {
  const { key, serviceAccount, projectId } = parseGcpKey(values['key'] ?? '');
  const { dataProjectId = projectId, datasetName = '', tableName = '' } = values;
  const path = parseGcpTablePath(tableName);
  if (!path && /[.`]/.test(tableName)) {
    throw new Error('Use a table name or a complete project.dataset.table path.');
  }
  const source = path ?? {
    dataProjectId: dataProjectId.trim(),
    datasetName: datasetName.trim(),
    tableName: tableName.trim(),
  };
  if (Object.values(source).includes('')) throw new Error('missingSource');
  return { key: toBase64(key), serviceAccount, projectId, ...source };
}

/** What a stored account's credentials are entered again from: the key must be given anew. */
export function createGcpUpdateDraft(stored: Record<string, unknown>): CredentialValues {
  const text = (field: string) => (typeof stored[field] === 'string' ? stored[field] : '');
  return {
    key: '',
    serviceAccount: '',
    projectId: '',
    dataProjectId: text('dataProjectId') || text('projectId'),
    datasetName: text('datasetName'),
    tableName: text('tableName'),
  };
}
