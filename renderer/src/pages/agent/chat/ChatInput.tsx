/*
 * Draws the input row of a chat: suggested questions on top, then the text field with its
 * attachments, file chooser and one button that sends, queues or stops. The text and the
 * attachments belong to `chat`, so this component keeps nothing but a ref to the hidden file
 * input. Files come in by drop, paste or chooser and end in the same `attachments.add`. Enter and
 * the button share `submit`, while a suggestion goes straight to `ask` without touching what is
 * typed.
 */
import { ArrowUp, Paperclip, Square } from 'lucide-react';
import { useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import { WithTooltip } from '#page/components/WithTooltip.tsx';
import { dropTarget, pasteFiles } from '../attachments/droppedFiles.ts';
import { ATTACH_ACCEPT } from '../attachments/fileKinds.ts';
import type { AgentChatProps } from './AgentChatProps.ts';
import { Followups } from './Followups.tsx';
import { PendingAttachments } from './PendingAttachments.tsx';
import { InputGroup, InputGroupAddon, InputGroupButton, InputGroupTextarea } from './primitives/InputGroup.tsx';
import type { Chat } from './useChat.ts';
import { useConversation } from './useConversation.ts';

type ChatInputProps = Pick<AgentChatProps, 'aboveInput' | 'inputFooter' | 'compact'> & { chat: Chat };

/** The field for the next question, with what goes with it and what could be asked. */
export function ChatInput({ chat, aboveInput, inputFooter, compact = false }: ChatInputProps) {
  const { t } = useTranslation('agent');
  const { conversation, input, setInput, field, attachments, ask, submit } = chat;
  // `live` is set as soon as a question leaves the queue, before its run has begun, so stopping is
  // already offered while attachments are read and the session is made.
  const isRunning = useConversation(conversation, 'live') !== null;
  const loading = useConversation(conversation, 'loading');
  const isPaused = useConversation(conversation, 'isPaused');
  const chooser = useRef<HTMLInputElement>(null);

  // Spaces alone count as empty, but a file without text makes a question. With nothing running,
  // an empty input disables the button below, except while the queue is paused.
  const isEmpty = !input.trim() && attachments.list.length === 0;
  const placeholder = isRunning ? t('chat.placeholderRunning') : t('chat.placeholder');
  // The icon also decides what a click does: the handler below compares it with `Square` and calls
  // `stop`, else `submit`. While an answer runs, an empty input gives stop and "why?" gives queue;
  // with no run it is send. Another stop icon has to be changed in the handler too.
  const [label, Icon] =
    isRunning && isEmpty ? [t('chat.stopTitle'), Square] : [isRunning ? t('chat.queue') : t('chat.send'), ArrowUp];

  // Both layouts below place this same element, but under different parents, so a change of
  // `compact` mounts the field anew. The typed text survives that because it lives in `chat`.
  const inputGroup = (
    <InputGroup className={cn(compact && 'rounded-none border-0 bg-transparent')} {...dropTarget(attachments.add)}>
      {attachments.list.length > 0 && (
        <InputGroupAddon align="block-start">
          <PendingAttachments attachments={attachments} />
        </InputGroupAddon>
      )}
      <InputGroupTextarea
        ref={field}
        rows={1}
        aria-label={placeholder}
        placeholder={placeholder}
        value={input}
        className={cn('field-sizing-content max-h-50', compact ? 'text-[14px] leading-5' : 'text-[15px] leading-6')}
        onChange={event => setInput(event.target.value)}
        onKeyDown={event => {
          // While an input method composes, Enter takes its suggestion.
          if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
          // Otherwise the Enter that submits would also put a line break into the field.
          event.preventDefault();
          void submit();
        }}
        onPaste={pasteFiles(attachments.add)}
      />
      <InputGroupAddon>
        <input
          ref={chooser}
          type="file"
          multiple
          hidden
          accept={ATTACH_ACCEPT}
          onChange={({ target }) => {
            // Has to run before the reset below, which empties the selection of the input.
            attachments.add(target.files ?? []);
            // The same file can be chosen again.
            target.value = '';
          }}
        />
        <WithTooltip tip={t('chat.attach')}>
          <InputGroupButton
            className="rounded-full"
            aria-label={t('chat.attach')}
            onClick={() => chooser.current?.click()}
          >
            <Paperclip aria-hidden />
          </InputGroupButton>
        </WithTooltip>
        {inputFooter}
        <WithTooltip tip={label}>
          <InputGroupButton
            variant="default"
            className="ml-auto rounded-full"
            aria-label={label}
            disabled={!isRunning && (loading || (isEmpty && !isPaused))}
            onClick={() => (Icon === Square ? conversation.stop() : void submit())}
          >
            <Icon aria-hidden {...(Icon === Square && { fill: 'currentColor', className: 'size-3' })} />
          </InputGroupButton>
        </WithTooltip>
      </InputGroupAddon>
    </InputGroup>
  );
  return (
    <div
      className={cn(
        'mx-auto flex w-full max-w-200 shrink-0 flex-col gap-2.5',
        compact ? 'px-3.5 pt-1 pb-3' : 'px-4 pt-1 pb-3',
      )}
    >
      <Followups conversation={conversation} onAsk={ask} />
      {compact ? (
        <div className="rounded-card border border-border bg-card focus-within:border-brand/70">
          {aboveInput && <div className="border-b border-rule">{aboveInput}</div>}
          {inputGroup}
        </div>
      ) : (
        <>
          {aboveInput}
          {inputGroup}
        </>
      )}
    </div>
  );
}
