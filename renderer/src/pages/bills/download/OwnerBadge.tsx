import { User, Users } from 'lucide-react';
import { Badge } from '#page/components/Badge.tsx';

/** Says who shared an entry, a person or a team. Own entries have none. */
export function OwnerBadge({ rbacAccessId, owner }: { rbacAccessId: string; owner?: string | undefined }) {
  if (!rbacAccessId) return null;
  const isTeam = rbacAccessId.startsWith('rta');
  const Icon = isTeam ? Users : User;
  return (
    <Badge variant={isTeam ? 'success' : 'info'} title={owner} className="max-w-32 shrink">
      <Icon aria-hidden />
      <span className="truncate">{owner}</span>
    </Badge>
  );
}
