import type { ProvAccount, VTagKeyMode } from '#common/accountRecords.ts';

/** By what an account's costs get values of a key. */
export const modeOf = (account: ProvAccount | undefined, keyId: string): VTagKeyMode =>
  account?.ext?.vtagKeyMode?.[keyId] === 'resource' ? 'resource' : 'dim';
