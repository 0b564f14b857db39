import { useTranslation } from 'react-i18next';
import type { ChargeItem, ResourceBillSummary } from '#common/billRecords.ts';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from '#page/components/Dialog.tsx';
import { RBillChargeItemTable } from './RBillChargeItemTable.tsx';

interface ResourceUsageModalProps {
  summary: ResourceBillSummary | null | undefined;
  currency: string;
  open: boolean;
  onClose: () => void;
}

const NO_ITEMS: ChargeItem[] = [];

/** The first control is a discount, which would unfold its details over the table. */
function focusDialog(event: Event) {
  event.preventDefault();
  (event.currentTarget as HTMLElement).focus();
}

/** What one resource was charged for. */
export function ResourceUsageModal({ summary, currency, open, onClose }: ResourceUsageModalProps) {
  const { t } = useTranslation('bills');
  const names = [summary?.resourceId, summary?.alias].filter(Boolean);
  return (
    <Dialog open={open} onOpenChange={next => !next && onClose()}>
      <DialogContent className="max-w-[1280px]" onOpenAutoFocus={focusDialog}>
        <DialogHeader>
          <DialogTitle>{t('detail.tabUsage')}</DialogTitle>
          <DialogDescription className="select-text">{names.join(' · ')}</DialogDescription>
        </DialogHeader>
        <DialogBody>
          <RBillChargeItemTable items={summary?.chargeItems ?? NO_ITEMS} currency={summary?.currency || currency} />
        </DialogBody>
      </DialogContent>
    </Dialog>
  );
}
