// What the form for a new account holds, where it starts, when it is complete and what it sends.
import type { ProviderDef } from '#common/accountRecords.ts';
import { providerHas } from '#common/providerFeatures.ts';
import type { AccountRequest } from '#page/api/AccountService.ts';
import { i18n } from '#page/config/i18n.ts';
import { type AwsSource, COST_EXPLORER, defaultAwsSource, getExt } from '../awsSource/awsExports.ts';
import { type AzureScope, buildAzureScope, lacksScopeId } from '../credentials/azureScope.ts';
import { type CloudflareSource, defaultCloudflareSource, hasValidAccountId } from '../credentials/cloudflareSource.ts';
import type { CredentialValues } from '../credentials/CredentialValues.ts';
import { buildGcpCredentials } from '../credentials/gcpCredentials.ts';
import { buildOciCredentials } from '../credentials/ociCredentials.ts';
import { groupOptions } from '../parts/groupOptions.ts';

export interface AccountDraft {
  name: string;
  desc: string;
  location: string;
  defaultGroupBy: string;
  credential: CredentialValues;
  /** Only for a Cloudflare account. */
  cloudflare: CloudflareSource;
  /** Only for an Azure account. */
  azure: AzureScope;
  /** Only for an AWS account. */
  aws: AwsSource;
}

/** `aws` is merged into what the form holds then: an export is verified while the user goes on. */
export type DraftChanges = Partial<Omit<AccountDraft, 'aws'> & { aws: Partial<AwsSource> }>;

function defaultLocation({ name: type, location }: ProviderDef, language: string): string {
  const named = (name: string) => location?.find(each => each.name.toLowerCase() === name)?.name;
  const global = named('global');
  if (global && named('china') && providerHas('domestic', type)) return language.startsWith('zh') ? 'china' : 'global';
  return global ?? location?.find(each => each.default)?.name ?? location?.[0]?.name ?? '';
}

export function firstDraft(def: ProviderDef, language: string): AccountDraft {
  const groups = groupOptions(def);
  return {
    name: '',
    desc: '',
    location: defaultLocation(def, language),
    defaultGroupBy: groups.includes('service') ? 'service' : (groups[0] ?? 'total'),
    credential: Object.fromEntries(def.credFields.map(({ name }) => [name, ''])),
    cloudflare: defaultCloudflareSource,
    azure: { type: 'subscription', id: '' },
    aws: defaultAwsSource,
  };
}

/** Other keys may not see the export that was chosen. */
export function changedDraft(draft: AccountDraft, changes: DraftChanges): AccountDraft {
  const next = { ...draft, ...changes, aws: { ...draft.aws, ...changes.aws } };
  const sameKeys = ['accessKey', 'secretKey'].every(name => next.credential[name] === draft.credential[name]);
  return sameKeys ? next : { ...next, aws: { ...next.aws, selected: COST_EXPLORER } };
}

const GCP_REQUIRED = ['key', 'serviceAccount', 'projectId', 'dataProjectId', 'datasetName', 'tableName'];

const lacksEmail = ({ cloudflare, credential }: AccountDraft) =>
  cloudflare.authMode === 'global-key' && !credential['email']?.trim();

export function isComplete(def: ProviderDef, draft: AccountDraft): boolean {
  const required = def.credFields.filter(field => field.required).map(field => field.name);
  if (def.name === 'GCP') required.push(...GCP_REQUIRED);
  if (!draft.name.trim() || !required.every(name => draft.credential[name]?.trim())) return false;
  if (def.name === 'Azure') return !lacksScopeId(draft.azure);
  if (def.name === 'Cloudflare') return hasValidAccountId(draft.cloudflare) && !lacksEmail(draft);
  return true;
}

function credentialOf({ name: type, credFields }: ProviderDef, draft: AccountDraft): CredentialValues {
  if (type === 'GCP') return buildGcpCredentials(draft.credential);
  if (type === 'OracleCloud') return buildOciCredentials(draft.credential);
  const credential = Object.fromEntries(credFields.map(({ name }) => [name, (draft.credential[name] ?? '').trim()]));
  if (type !== 'Cloudflare') return credential;
  if (!hasValidAccountId(draft.cloudflare)) throw new Error(i18n.t('bills:cloudflare.invalidAccountId'));
  if (lacksEmail(draft)) throw new Error(i18n.t('bills:cloudflare.globalEmailRequired'));
  // An API token belongs to no e-mail address, whatever was typed before.
  return draft.cloudflare.authMode === 'api-token' ? { ...credential, email: '' } : credential;
}

function extOf(type: string, { cloudflare, azure, aws }: AccountDraft): AccountRequest['ext'] {
  if (type === 'Cloudflare') return { ...cloudflare };
  if (type === 'AWS') {
    const source = getExt(aws);
    if (!source.ok) throw new Error(source.error);
    return source.ext;
  }
  if (type !== 'Azure') return {};
  if (lacksScopeId(azure)) throw new Error(i18n.t('account:azureScope.required'));
  return buildAzureScope(azure);
}

/** Throws when the credentials can't be right. */
export function accountRequest(def: ProviderDef, draft: AccountDraft): AccountRequest {
  const { name, desc, location, defaultGroupBy } = draft;
  return {
    name: name.trim(),
    type: def.name,
    desc: desc.trim(),
    location,
    defaultGroupBy,
    credential: credentialOf(def, draft),
    ext: extOf(def.name, draft),
  };
}
