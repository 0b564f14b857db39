import { type ReactNode, useMemo } from 'react';
import { useSearchParams } from 'react-router';
import { GrantContext } from '#page/api/GrantContext.tsx';

/** Has the views inside read their scope through the grant that the address names. */
export function GrantProvider({ children }: { children: ReactNode }) {
  const [params] = useSearchParams();
  const rbacAccessId = params.get('grant') || undefined;
  const grant = useMemo(() => ({ rbacAccessId, isShared: rbacAccessId !== undefined }), [rbacAccessId]);
  return <GrantContext value={grant}>{children}</GrantContext>;
}
