import { Box, Fingerprint, Hash, Layers, MapPin, Tag } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { RBill, ResourceBillSummary } from '#common/billRecords.ts';
import { Badge } from '#page/components/Badge.tsx';
import { AttrField } from './AttrField.tsx';
import { CopyableField } from './CopyableField.tsx';

interface ResourceCardProps {
  summary: ResourceBillSummary | null | undefined;
  /** Knows what the summary leaves out. */
  bill: RBill | undefined;
}

/** What a resource is. */
export function ResourceCard({ summary, bill }: ResourceCardProps) {
  const { t } = useTranslation('bills');
  const { resourceId = '', alias = '', mrn = '' } = summary ?? {};
  const type = summary?.resourceTypeName || bill?.resourceTypeName || '';
  const service = summary?.serviceName || bill?.serviceName || '';
  const region = summary?.regionName || bill?.regionName || '';
  return (
    <div className="rounded-card border border-border p-4">
      <div className="flex items-start gap-3">
        <div className="min-w-0 flex-1">
          <div className="text-title font-semibold wrap-anywhere select-text">{alias || resourceId || '—'}</div>
          <div className="truncate text-caption text-muted-foreground">{type || t('detail.resourceType')}</div>
        </div>
        {region && <Badge variant="secondary">{region}</Badge>}
      </div>
      <div className="mt-3 grid gap-x-6 gap-y-3 border-t border-rule pt-3 sm:grid-cols-2">
        <CopyableField icon={Hash} label={t('detail.resourceId')} value={resourceId} />
        <AttrField icon={Box} label={t('detail.resourceType')} value={type} />
        <CopyableField icon={Tag} label={t('detail.alias')} value={alias} />
        <AttrField icon={Layers} label={t('group.service')} value={service} />
        <CopyableField icon={Fingerprint} label="MRN" value={mrn} />
        <AttrField icon={MapPin} label={t('group.region')} value={region} />
      </div>
    </div>
  );
}
