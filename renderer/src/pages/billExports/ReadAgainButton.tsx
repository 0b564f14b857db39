import { RefreshCw } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { BillExports } from '#page/api/useBillExports.ts';
import { cn } from '#page/components/classNames.ts';
import { ToolbarButton } from '#page/components/table/ToolbarButton.tsx';
import { useToast } from '#page/components/useToast.tsx';

interface ReadAgainButtonProps {
  list: BillExports;
  iconOnly?: boolean;
  disabled?: boolean;
  /** The list was read, or that failed. */
  onDone?: () => void;
}

/** Reads a list of configurations anew and tells how that went. */
export function ReadAgainButton({ list, iconOnly, disabled, onDone }: ReadAgainButtonProps) {
  const { t } = useTranslation('bills');
  const toast = useToast();
  const label = t('billExport.refresh');
  const read = async () => {
    if (await list.refresh()) toast.success(t('billExport.refreshSuccess'));
    else toast.error(t('billExport.refreshFailed'));
    onDone?.();
  };
  return (
    <ToolbarButton
      icon={<RefreshCw aria-hidden className={cn((list.loading || list.refreshing) && 'motion-safe:animate-spin')} />}
      label={label}
      title={iconOnly ? label : undefined}
      iconOnly={iconOnly}
      disabled={disabled}
      onClick={() => void read()}
    />
  );
}
