import { ChevronRight, Cloud, Layers, type LucideIcon, Network, Share2, Users } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { ReportScope } from '#page/api/notificationRecords.ts';

interface ReportTypeCardProps {
  scope: ReportScope;
  onClick: () => void;
  /** Why no report of this kind can be made now. */
  hint?: string | undefined;
}

const ICONS: Record<ReportScope, LucideIcon> = {
  aBill: Cloud,
  pBill: Layers,
  uBill: Network,
  aBillRbac: Share2,
  uBillRbac: Users,
};

/** Starts a report of one kind. */
export function ReportTypeCard({ scope, onClick, hint }: ReportTypeCardProps) {
  const { t } = useTranslation('notification');
  const Icon = ICONS[scope];
  const disabled = hint !== undefined;
  return (
    <button
      type="button"
      onClick={onClick}
      disabled={disabled}
      title={hint}
      className="flex min-h-14 min-w-0 items-center gap-3 rounded-card border border-border bg-card px-4 py-2 text-left transition-colors duration-150 hover:bg-accent disabled:cursor-not-allowed disabled:opacity-55 disabled:hover:bg-card"
    >
      <span className="flex size-8 shrink-0 items-center justify-center rounded-control bg-secondary text-muted-on-shell">
        <Icon aria-hidden className="size-4" />
      </span>
      <span className="min-w-0 flex-1">
        <span className="block truncate leading-[18px] font-medium">{t(`report.scopeType.${scope}`)}</span>
        <span className="line-clamp-2 text-caption leading-4 text-muted-on-shell">
          {hint ?? t(`report.scopeDesc.${scope}`)}
        </span>
      </span>
      {!disabled && <ChevronRight aria-hidden className="size-4 shrink-0 text-muted-foreground" />}
    </button>
  );
}
