/*
 * Shows the markdown of one event in a side sheet. It holds no state: the parent decides whether
 * it is open and which text it has.
 */
import { useTranslation } from 'react-i18next';
import { Sheet, SheetBody, SheetContent, SheetHeader, SheetTitle } from '#page/components/Sheet.tsx';
import { EventText } from './EventText.tsx';

interface EventDrawerProps {
  open: boolean;
  /**
   * Has to stay the same while the sheet closes, or the text would change in sight.
   */
  md: string;
  onClose: () => void;
}

export function EventDrawer({ open, md, onClose }: EventDrawerProps) {
  const { t } = useTranslation('bills');
  // Only closing is passed on; opening is up to the parent's `open`.
  return (
    <Sheet open={open} onOpenChange={next => !next && onClose()}>
      <SheetContent showCloseButton className="max-w-[560px]" aria-describedby={undefined}>
        <SheetHeader>
          <SheetTitle>{t('cloudHealth.eventDesc')}</SheetTitle>
        </SheetHeader>
        <SheetBody>
          <div className="rounded-card border border-border bg-card p-4">
            <EventText md={md} />
          </div>
        </SheetBody>
      </SheetContent>
    </Sheet>
  );
}
