/*
 * Lets the user tick several entries of a list and add them together. The caller owns the options,
 * the selection and the adding; a press on a row sends back a changed selection, and the caller's
 * next render shows it. The body shows loading, failure, an empty notice or the list, while title
 * and footer stay the same throughout.
 */
import { Users } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { AsyncData } from '#page/api/useAsyncData.ts';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#page/components/Dialog.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { PickerList, PickerRow, TickBox } from '#page/components/pickerParts.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { toggled } from '#page/components/toggled.ts';
import { WorkButton } from '#page/components/WorkButton.tsx';
import { EmptyBox } from './EmptyBox.tsx';
import { Party } from './Party.tsx';

interface PickDialogProps {
  title: string;
  /**
   * Only the state of the read is used here. What was read is of unknown type and must reach the
   * dialog through `options`.
   */
  read: Pick<AsyncData<unknown>, 'data' | 'loading' | 'cause' | 'refresh'>;
  options: readonly { id: string; name: string; detail?: string | undefined }[];
  /** Stands where nothing can be picked. */
  emptyText: string;
  /** In the order in which they were picked. */
  picked: readonly string[];
  /**
   * Gets the whole new selection, not just the entry that was pressed.
   */
  onPick: (picked: string[]) => void;
  /** How much is picked, in words. */
  summary: string;
  /**
   * True while the picked entries are being added; it marks the body as saving and blocks a second
   * press on the add button.
   */
  adding: boolean;
  /**
   * Called without arguments: the caller adds what it holds in `picked`.
   */
  onAdd: () => void;
  onClose: () => void;
}

/** Picks several people or teams at once. */
export function PickDialog({
  title,
  read: { data, loading, cause, refresh },
  options,
  emptyText,
  picked,
  onPick,
  summary,
  adding,
  onAdd,
  onClose,
}: PickDialogProps) {
  const { t } = useTranslation('sharing');
  // The order of the checks matters: an empty list means that there is nothing to pick only once
  // loading and failure are ruled out.
  function content() {
    if (loading) return <LoadingState label={t('loading')} />;
    // With data at hand a failure does not replace the list, so the user can go on picking.
    if (!data && cause) return <QueryErrorState error={cause} onRetry={refresh} />;
    if (options.length === 0) return <EmptyBox>{emptyText}</EmptyBox>;
    return (
      <PickerList items={options} rowHeight={44} className="-mx-2 max-h-[360px]">
        {({ id, name, detail }) => {
          // The tick, the tint and `aria-pressed` all follow from `picked`, so a row has no state
          // of its own that could differ from the selection.
          const isPicked = picked.includes(id);
          return (
            <PickerRow
              key={id}
              aria-pressed={isPicked}
              className={cn('min-h-11', isPicked && 'bg-brand/8')}
              onClick={() => onPick(toggled(picked, id))}
            >
              <TickBox ticked={isPicked} />
              <Party name={name} detail={detail} />
            </PickerRow>
          );
        }}
      </PickerList>
    );
  }
  // Open while mounted; both the dialog's own closing and the close button call `onClose`. Adding
  // needs at least one picked entry and waits for a running add, whereas the close button stays
  // usable meanwhile.
  return (
    <Dialog open onOpenChange={next => !next && onClose()}>
      <DialogContent className="max-w-md" aria-describedby={undefined}>
        <DialogHeader>
          <DialogTitle className="flex items-center gap-2">
            <Users aria-hidden className="size-4 text-muted-foreground" />
            {title}
          </DialogTitle>
        </DialogHeader>
        <DialogBody saving={adding}>{content()}</DialogBody>
        <DialogFooter>
          <span className="tnum min-w-0 truncate text-caption text-muted-foreground">{summary}</span>
          <span className="flex gap-2">
            <Button variant="outline" onClick={onClose}>
              {t('share.close')}
            </Button>
            <WorkButton working={adding} disabled={adding || picked.length === 0} onClick={onAdd}>
              {t('addUserSubmit')}
            </WorkButton>
          </span>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
