/*
 * Puts provider types in the order of offer and brings both spellings of their credential fields
 * to one.
 */
import type { CredField, ProviderDef } from '#common/accountRecords.ts';

/** The order in which provider types are offered. */
export const PROVIDER_ORDER: readonly string[] = (
  'Azure AWS GCP OracleCloud Linode Cloudflare OpenAI MeshCloud ECloudValley AlibabaCloud HuaweiCloud TencentCloud ' +
  'Volcengine BaiduCloud UCloud Ksyun BaishanCloud Agora NetEaseYidun NetEaseYunxin'
).split(' ');

/** As the engine sends it: older ones name the fields `credField`. */
export type RawProviderDef = Omit<ProviderDef, 'credFields'> & {
  credFields?: CredField[] | null;
  credField?: CredField[] | null;
};

/**
 * Listed names rank 0 to 19, an unlisted one 20 and the custom ones 21, so these come last.
 */
function rank(name: string): number {
  if (name === 'Custom' || name === 'CustomCloud') return PROVIDER_ORDER.length + 1;
  const position = PROVIDER_ORDER.indexOf(name);
  return position < 0 ? PROVIDER_ORDER.length : position;
}

/**
 * Returns a new array; providers of equal rank keep their order.
 */
export function sortProviderDefs<Def extends { name: string }>(providers: readonly Def[]): Def[] {
  return providers.toSorted((a, b) => rank(a.name) - rank(b.name));
}

export function getCredFields(def: RawProviderDef): CredField[] {
  // The length is checked because an empty `credFields` must also give way to `credField`.
  return (def.credFields?.length ? def.credFields : def.credField) ?? [];
}

export function normalizeProviderDef(def: RawProviderDef): ProviderDef {
  return { ...def, credFields: getCredFields(def) };
}
