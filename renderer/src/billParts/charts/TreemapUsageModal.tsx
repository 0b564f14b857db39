/*
 * Opens a dialog with the usage table for a picked treemap leaf. The pick alone decides whether it
 * is open and supplies the account, group, period and filters, so the caller has to clear it in
 * onClose. The title joins the account, the group and, if given, the charge item.
 */
import { useState } from 'react';
import { TooltipContainerContext } from '#page/components/charts/TooltipContainerContext.ts';
import { Dialog, DialogBody, DialogContent, DialogHeader, DialogTitle } from '#page/components/Dialog.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { GroupUsageTable } from '../usage/GroupUsageTable.tsx';
import type { TreemapPick } from './TreemapPick.ts';

interface TreemapUsageModalProps {
  /** Null: nothing is open. */
  pick: TreemapPick | null | undefined;
  currency: string;
  onClose: () => void;
}

/** The usage behind a leaf of a treemap. */
export function TreemapUsageModal({ pick, currency, onClose }: TreemapUsageModalProps) {
  // Kept in state and not in a ref, so that mounting the dialog renders again and tooltips inside
  // receive the element as their container. Until then the context holds null.
  const [content, setContent] = useState<HTMLElement | null>(null);
  if (!pick) return null;

  const { abill, groupKey, groupLabel, chargeItemKey, start, end, filterDimensions = [], filterTags } = pick;
  // An empty account name falls back to the id. Without a charge item, "Main" and "Storage" give
  // "Main · Storage".
  const names = [abill.name || abill.id, groupLabel, ...(chargeItemKey === undefined ? [] : [chargeItemKey])];
  // Open is constant, so a request to close only calls onClose. The period reads "2024-01 ~
  // 2024-03" when its ends differ; otherwise the bill's own timestamp is shown.
  return (
    <Dialog open onOpenChange={open => !open && onClose()}>
      <DialogContent ref={setContent} aria-describedby={undefined} className="max-w-[1280px]">
        <DialogHeader>
          <DialogTitle className="flex items-center gap-2">
            <ProviderLogo type={abill.type} size="xs" />
            <span className="line-clamp-2 min-w-0" title={names.join(' · ')}>
              {names.map((name, index) => (
                <span key={index}>
                  {index > 0 && <span className="text-muted-foreground">{' · '}</span>}
                  {name}
                </span>
              ))}
            </span>
            <span className="tnum shrink-0 text-caption font-normal text-muted-foreground">
              {start && end && start !== end ? `${start} ~ ${end}` : abill.timestamp}
            </span>
          </DialogTitle>
        </DialogHeader>
        <DialogBody>
          <TooltipContainerContext value={content}>
            <GroupUsageTable
              accountId={abill.id}
              accountType={abill.type}
              groupBy={abill.groupBy || 'service'}
              groupKey={groupKey}
              chargeItemKey={chargeItemKey}
              abill={abill}
              currency={currency}
              filterDimensions={filterDimensions}
              filterTags={filterTags}
              start={start}
              end={end}
            />
          </TooltipContainerContext>
        </DialogBody>
      </DialogContent>
    </Dialog>
  );
}
