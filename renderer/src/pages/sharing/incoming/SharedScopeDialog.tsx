/*
 * Lists the conditions that limit a shared account, one line each with the key as a badge and its
 * values beside it. It keeps no state: the parent supplies ready conditions and mounts it only
 * while it should be seen.
 */
import { useTranslation } from 'react-i18next';
import { Badge } from '#page/components/Badge.tsx';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from '#page/components/Dialog.tsx';
import type { FilterCondition } from '#page/api/summarizeFilter.ts';

interface SharedScopeDialogProps {
  name: string;
  /**
   * The values of each condition are already joined into one text. A tag key without values yields
   * an empty text, which is shown as a dash.
   */
  conditions: FilterCondition[];
  onClose: () => void;
}

/** By what the bill data of a shared account is narrowed. */
export function SharedScopeDialog({ name, conditions, onClose }: SharedScopeDialogProps) {
  const { t } = useTranslation('sharing');
  // Open for as long as it is mounted. A request to close only calls `onClose`, so the dialog
  // disappears when the parent stops rendering it.
  return (
    <Dialog open onOpenChange={open => !open && onClose()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{t('sharedFilter')}</DialogTitle>
          <DialogDescription>{t('sharedFilterHint', { name })}</DialogDescription>
        </DialogHeader>
        <DialogBody>
          <ul className="flex flex-col gap-2.5">
            {conditions.map(({ key, values }, index) => (
              // A tag may be called like a dimension.
              <li key={`${index}-${key}`} className="flex items-start gap-3">
                <Badge variant="secondary" className="mt-px max-w-2/5 shrink-0">
                  <span className="truncate" title={key}>
                    {key}
                  </span>
                </Badge>
                <span className="min-w-0 wrap-anywhere select-text">{values || '—'}</span>
              </li>
            ))}
          </ul>
        </DialogBody>
      </DialogContent>
    </Dialog>
  );
}
