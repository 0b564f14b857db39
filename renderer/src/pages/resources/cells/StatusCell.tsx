import { Badge } from '#page/components/Badge.tsx';
import { NoFact } from './NoFact.tsx';

/** The provider's word for a resource's state; green while the resource is there to be used. */
export function StatusCell({ status, isOn }: { status: string | undefined; isOn: boolean }) {
  if (!status) return <NoFact />;
  return (
    <Badge variant={isOn ? 'success' : 'secondary'} title={status} className="align-middle">
      <span aria-hidden className="size-1.5 shrink-0 rounded-full bg-current" />
      <span className="max-w-[90px] truncate">{status}</span>
    </Badge>
  );
}
