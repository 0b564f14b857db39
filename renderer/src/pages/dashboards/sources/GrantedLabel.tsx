import { User, Users } from 'lucide-react';
import type { ReactNode } from 'react';
import type { SharedAccountTarget } from '#page/api/SharingService.ts';
import { cn } from '#page/components/classNames.ts';
import { Badge } from '#page/components/Badge.tsx';

type Grant = Pick<SharedAccountTarget, 'rbacAccessId' | 'adminName' | 'adminEmail' | 'adminId'>;

export const ownerOf = ({ adminName, adminEmail, adminId }: Grant) => adminName || adminEmail || adminId || '';

/** Whose it is that is shared, with a team or with the user alone. */
function GrantBadge({ grant }: { grant: Grant }) {
  const isTeam = grant.rbacAccessId.startsWith('rta');
  const Icon = isTeam ? Users : User;
  const owner = ownerOf(grant);
  return (
    <Badge
      variant="info"
      title={owner}
      className={cn(isTeam && 'bg-chart-4/12 text-[color-mix(in_srgb,rgb(var(--chart-4))_82%,rgb(var(--foreground)))]')}
    >
      <Icon aria-hidden />
      <span className="max-w-[90px] truncate">{owner}</span>
    </Badge>
  );
}

/** An entry of a picker that offers the user's own beside what is shared with them. */
export function GrantedLabel({ label, grant }: { label: ReactNode; grant: Grant | undefined }) {
  if (!grant) return label;
  return (
    <span className="flex items-center justify-between gap-2">
      {label}
      <GrantBadge grant={grant} />
    </span>
  );
}
