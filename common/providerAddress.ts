/** Where a model provider is reached: at the user's own address, else on the chosen site, else on whichever there is. */
export const providerAddress = (
  { intl, cn }: { intl?: string | undefined; cn?: string | undefined },
  region: string,
  ownAddress = '',
): string | undefined => ownAddress.trim() || (region === 'cn' ? cn : intl) || intl || cn;
