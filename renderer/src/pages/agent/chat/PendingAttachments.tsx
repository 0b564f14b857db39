/*
 * Lists the files chosen for the next question, each with a preview or icon, its name and a button
 * to remove it. The list and its removal belong to the caller's `attachments`; nothing is kept
 * here.
 */
import { FileText, X } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { labelled } from '#page/config/labelled.ts';
import type { Attachments } from '../attachments/useAttachments.ts';
import {
  Attachment,
  AttachmentAction,
  AttachmentActions,
  AttachmentContent,
  AttachmentGroup,
  AttachmentMedia,
  AttachmentTitle,
} from './primitives/Attachment.tsx';

/** The files that go with the next question. */
export function PendingAttachments({ attachments: { list, remove } }: { attachments: Attachments }) {
  const { t } = useTranslation('agent');
  // Rows are keyed and removed by `id`, not by name, so two files called `report.pdf` stay apart.
  // Only an image is drawn from its `dataUrl`.
  return (
    <AttachmentGroup>
      {list.map(({ id, kind, dataUrl, name }) => (
        <Attachment key={id} title={name}>
          <AttachmentMedia>
            {kind === 'image' ? <img src={dataUrl} alt={name} /> : <FileText aria-hidden />}
          </AttachmentMedia>
          <AttachmentContent>
            <AttachmentTitle>{name}</AttachmentTitle>
          </AttachmentContent>
          <AttachmentActions>
            <AttachmentAction aria-label={labelled(t('chat.removeAttachment'), name)} onClick={() => remove(id)}>
              <X aria-hidden />
            </AttachmentAction>
          </AttachmentActions>
        </Attachment>
      ))}
    </AttachmentGroup>
  );
}
