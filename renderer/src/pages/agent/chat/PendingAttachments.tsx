import { FileText, X } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { labelled } from '#page/config/labelled.ts';
import { CUT } from '../attachments/attachment.ts';
import type { Attachments } from '../attachments/useAttachments.ts';
import {
  Attachment,
  AttachmentAction,
  AttachmentActions,
  AttachmentContent,
  AttachmentGroup,
  AttachmentMedia,
  AttachmentNote,
  AttachmentTitle,
} from './primitives/Attachment.tsx';

/** The files that go with the next question. */
export function PendingAttachments({ attachments: { list, remove } }: { attachments: Attachments }) {
  const { t } = useTranslation('agent');
  return (
    <AttachmentGroup>
      {list.map(({ id, kind, dataUrl, name, text }) => (
        <Attachment key={id} title={name}>
          <AttachmentMedia>
            {kind === 'image' ? <img src={dataUrl} alt={name} /> : <FileText aria-hidden />}
          </AttachmentMedia>
          <AttachmentContent>
            <AttachmentTitle>{name}</AttachmentTitle>
            {text.endsWith(CUT) && <AttachmentNote>{t('chat.attachmentCut')}</AttachmentNote>}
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
