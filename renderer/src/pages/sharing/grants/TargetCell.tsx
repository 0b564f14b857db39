import { Identity } from '#page/components/Identity.tsx';
import { initialOf } from '#page/components/ScopeAvatar.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import type { GrantRow } from './GrantRow.ts';

/** What is shared: its mark, its name and its id. */
export function TargetCell({ row: { targetType, targetTypeProp, targetName, targetId } }: { row: GrantRow }) {
  return (
    <Identity
      className="gap-3"
      name={targetName}
      id={targetId}
      mark={
        targetType === 'account' && targetTypeProp ? (
          <ProviderLogo type={targetTypeProp} />
        ) : (
          <span
            aria-hidden
            className="flex size-7 shrink-0 items-center justify-center rounded-control bg-foreground/6 text-caption font-semibold text-muted-foreground"
          >
            {initialOf(targetName ?? '') || '·'}
          </span>
        )
      }
    />
  );
}
