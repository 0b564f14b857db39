/*
 * Sets a logo beside the title in a dialog's heading, cutting off a long title instead of widening
 * the row.
 */
import { DialogTitle } from '#page/components/Dialog.tsx';
import { AiProviderLogo } from '../engines/AiProviderLogo.tsx';

/** Heads the dialog of one model source. */
export function SourceTitle({ logo, title }: { logo: string; title: string }) {
  return (
    <DialogTitle className="flex items-center gap-2.5">
      <AiProviderLogo logo={logo} className="size-6" />
      <span className="min-w-0 truncate">{title}</span>
    </DialogTitle>
  );
}
