import { useTranslation } from 'react-i18next';
import type { ResourceCost } from '#common/inventoryRecords.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { ChargeItems } from './ChargeItems.tsx';
import { ShortFailure } from './ShortFailure.tsx';
import { Zone } from './Zone.tsx';

interface CostZoneProps {
  /** Which part of the bill it is. */
  sub: string;
  /** What the engine told of the resource; its other facts may be shown before. */
  detail: { cost?: ResourceCost | undefined } | null | undefined;
  currency: string;
  loading: boolean;
  onRetry: () => unknown;
}

/** What an opened resource was charged for. */
export function CostZone({ sub, detail, currency, loading, onRetry }: CostZoneProps) {
  const { t } = useTranslation('resource');
  return (
    <Zone title={t('detail.zoneCost')} sub={sub}>
      {detail ? (
        <ChargeItems cost={detail.cost} currency={currency} />
      ) : loading ? (
        <LoadingState variant="inline" />
      ) : (
        <ShortFailure onRetry={onRetry} />
      )}
    </Zone>
  );
}
