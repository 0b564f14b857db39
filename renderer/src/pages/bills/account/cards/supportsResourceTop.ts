import { providerHasInAnyCase } from '#common/providerFeatures.ts';

/** Whether the engine ranks a provider's resources without reading all about them. */
export const supportsResourceTop = (accountType?: string | null) => providerHasInAnyCase('resourceTop', accountType);
