import { useTranslation } from 'react-i18next';
import { Badge } from '#page/components/Badge.tsx';
import { conditionText, type GrantRow, isNarrowed } from './GrantRow.ts';

export function TypeBadge({ row }: { row: GrantRow }) {
  const { t } = useTranslation('sharing');
  return <Badge variant="secondary">{t(row.targetType === 'unit' ? 'grant.unit' : 'grant.account')}</Badge>;
}

export function ScopeBadge({ row }: { row: GrantRow }) {
  const { t } = useTranslation('sharing');
  if (!isNarrowed(row)) return <span className="text-muted-on-shell">{t('scopeAll')}</span>;
  return (
    <Badge variant="info" title={conditionText(row)}>
      {t('scoped')}
    </Badge>
  );
}

export function SourceBadge({ row: { source, teamName } }: { row: GrantRow }) {
  const { t } = useTranslation('sharing');
  if (source === 'direct') return <Badge variant="outline">{t('sourceDirect')}</Badge>;
  return (
    <Badge variant="secondary" title={teamName}>
      <span className="truncate">{teamName ? t('viaTeamName', { name: teamName }) : t('sourceTeam')}</span>
    </Badge>
  );
}
