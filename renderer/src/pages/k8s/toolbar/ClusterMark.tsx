import { KubernetesLogo } from '#page/components/KubernetesLogo.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';

/** Whose cloud a cluster runs in, where that is known. */
export function ClusterMark({ type }: { type?: string | undefined }) {
  return type ? <ProviderLogo type={type} size="xs" /> : <KubernetesLogo size={16} />;
}
