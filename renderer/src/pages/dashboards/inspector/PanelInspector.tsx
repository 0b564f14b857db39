/*
 * A side sheet with the look of the current panel above and its data below. Both parts edit the
 * panel in the dashboard editor directly, so the buttons carry no data: they only tell the parent
 * that the user is done or has closed the sheet.
 */
import { useTranslation } from 'react-i18next';
import { Button } from '#page/components/Button.tsx';
import {
  Sheet,
  SheetBody,
  SheetContent,
  SheetDescription,
  SheetFooter,
  SheetHeader,
  SheetTitle,
} from '#page/components/Sheet.tsx';
import { useDashboardEditor } from '../editor/DashboardEditor.tsx';
import { ConfigDataSource } from './ConfigDataSource.tsx';
import { ConfigPanelOptions } from './ConfigPanelOptions.tsx';

interface PanelInspectorProps {
  open: boolean;
  /** The panel isn't in the dashboard yet, and can still be given up. */
  isNew?: boolean;
  /**
   * Called by Cancel as well as by any other way of closing the sheet.
   */
  onClose: () => void;
  onDone: () => void;
}

/** Where one panel is set up. */
export function PanelInspector({ open, isNew = false, onClose, onDone }: PanelInspectorProps) {
  const { t } = useTranslation('bills');
  const { currentPanel } = useDashboardEditor();
  // Without a current panel there is nothing to set up, even if open is true.
  if (!currentPanel) return null;
  // The sheet also reports when it opens; only closing is passed on, as the parent decides when it
  // is open.
  return (
    <Sheet open={open} onOpenChange={next => !next && onClose()}>
      <SheetContent showCloseButton className="max-w-[520px]">
        <SheetHeader className="pr-12">
          <div>
            <SheetTitle>{t(isNew ? 'dashboard.inspector.addTitle' : 'dashboard.inspector.title')}</SheetTitle>
            <SheetDescription>{t('dashboard.inspector.subtitle')}</SheetDescription>
          </div>
        </SheetHeader>
        <SheetBody>
          <ConfigPanelOptions />
          <hr className="-mx-5 my-5 border-rule" />
          <ConfigDataSource />
        </SheetBody>
        <SheetFooter>
          {isNew && (
            <Button variant="outline" onClick={onClose}>
              {t('cancel')}
            </Button>
          )}
          <Button onClick={onDone}>{t('dashboard.inspector.done')}</Button>
        </SheetFooter>
      </SheetContent>
    </Sheet>
  );
}
