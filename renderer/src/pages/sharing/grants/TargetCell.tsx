import { initialOf } from '#page/components/ScopeAvatar.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import type { GrantRow } from './GrantRow.ts';

/** What is shared: its mark, its name and its id. */
export function TargetCell({ row: { targetType, targetTypeProp, targetName, targetId } }: { row: GrantRow }) {
  const name = targetName || targetId;
  return (
    <span className="flex min-w-0 items-center gap-3">
      {targetType === 'account' && targetTypeProp ? (
        <ProviderLogo type={targetTypeProp} />
      ) : (
        <span
          aria-hidden
          className="flex size-7 shrink-0 items-center justify-center rounded-control bg-foreground/6 text-caption font-semibold text-muted-foreground"
        >
          {initialOf(targetName ?? '') || '·'}
        </span>
      )}
      <span className="min-w-0 leading-[18px]">
        <span className="block truncate font-medium" title={name}>
          {name}
        </span>
        <span className="block truncate font-mono text-[11px] leading-4 text-muted-foreground" title={targetId}>
          {targetId}
        </span>
      </span>
    </span>
  );
}
