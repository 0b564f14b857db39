/*
 * Shows a proposal of the agent with its preview, and below it a strip that asks for confirmation
 * or tells how it ended. The strip follows the outcome kept in proposalOutcomes under the
 * proposal's id. The buttons call the actions from the context, which write the next outcome to
 * that store, and the block renders again from there. After a failure the question stays, with the
 * message below it, so the user can try once more.
 */
import { Check, ClipboardList, ShieldCheck, TriangleAlert, X } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { BlockColumn, ProposalBlockSpec } from '#bridge/agent.ts';
import { useOwnDomains } from '#page/api/useOwnDomains.ts';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { useStore } from '#page/components/createStore.ts';
import { Spinner } from '#page/components/Spinner.tsx';
import { Item, ItemActions, ItemContent, ItemDescription, ItemTitle } from '../../chat/primitives/Item.tsx';
import { type ProposalOutcome, useAgentActions } from './AgentActions.ts';
import { cellText, rowsOf } from '../blocks/blockData.ts';
import { BlockTable } from '../blocks/BlockTable.tsx';
import { proposalOutcomes } from './proposalOutcomes.ts';

/**
 * Stands in for a proposal that has no outcome in the store, which is one nobody has answered yet.
 */
const IDLE: ProposalOutcome = { status: 'idle' };
/**
 * Cells with exactly one of these texts are dimmed in the preview; a longer text that contains one
 * is not.
 */
const WITHOUT_PLACE = ['(unallocated)', '（未归类）'];

/**
 * Decides the label of the confirming button alone: "createPlan" with at least one account in an
 * allocation, "create" for all else.
 */
const hasMapping = ({ apply }: ProposalBlockSpec) =>
  apply?.kind === 'allocation' && Array.isArray(apply.accounts) && apply.accounts.length > 0;

/** The strip below a proposal. Its texts begin where those above do. */
function Strip({ children }: { children: ReactNode }) {
  // The left padding of 11 is the sum of the padding 4, icon 4 and gap 3 above. An icon in the
  // strip therefore takes -ml-7, which puts it below the icon of the proposal. Change one of these
  // and the others have to follow.
  return (
    <Item size="sm" className="flex-wrap gap-3 rounded-none border-0 border-t bg-secondary/50 px-4 py-3 pl-11">
      {children}
    </Item>
  );
}

/** Says which organisation is changed. */
function Target({ id }: { id: string }) {
  const { t } = useTranslation('agent');
  const { data } = useOwnDomains();
  // Until the organisations are loaded, or when the id isn't among them, the id itself is shown,
  // so that the target is never left blank.
  const name = data?.find(domain => domain.id === id)?.name ?? id;
  return <ItemDescription>{t('chat.confirmation.organisation', { name })}</ItemDescription>;
}

/**
 * Only for applied and cancelled proposals: whatever isn't applied is worded as cancelled. The
 * output element is a live region, so a screen reader announces the result.
 */
function Result({ spec, outcome }: { spec: ProposalBlockSpec; outcome: ProposalOutcome }) {
  const { t } = useTranslation('agent');
  // TypeScript narrows the outcome through this constant, which is why rulesetName can be read
  // further down.
  const isApplied = outcome.status === 'applied';
  return (
    <output className="block">
      <Strip>
        {isApplied ? (
          <ShieldCheck aria-hidden className="-ml-7 size-4 shrink-0 text-success" />
        ) : (
          <X aria-hidden className="-ml-7 size-4 shrink-0 text-muted-foreground" />
        )}
        <ItemContent>
          <ItemTitle className={cn(!isApplied && 'text-muted-foreground')}>
            {t(isApplied ? 'chat.confirmation.applied' : 'chat.confirmation.cancelled')}
          </ItemTitle>
          {isApplied && spec.domainId && !spec.apply?.newDomain && <Target id={spec.domainId} />}
          {isApplied && outcome.rulesetName && (
            <ItemDescription>{t('chat.confirmation.appliedNamed', { name: outcome.rulesetName })}</ItemDescription>
          )}
        </ItemContent>
      </Strip>
    </output>
  );
}

/**
 * Serves idle, pending and failed proposals. The buttons are disabled while one is being applied,
 * so a second click can't send it twice, nor can it be cancelled halfway.
 */
function Confirmation({ spec, isPending }: { spec: ProposalBlockSpec; isPending: boolean }) {
  const { t } = useTranslation('agent');
  const actions = useAgentActions();
  // Without actions in the context the proposal can only be read: both buttons stay visible but
  // disabled.
  const canApply = actions?.canApply(spec) ?? false;
  const disabled = isPending || !canApply;
  // A proposal that sets up a new organisation has none to name yet, even if one is open beside
  // the conversation.
  const domainId = spec.apply?.newDomain ? undefined : actions?.domainOf(spec);
  // Pending goes first: the text says "applying" even if the proposal could no longer be applied
  // from the page now open.
  const description = isPending ? 'applying' : canApply ? 'description' : 'unavailable';
  return (
    <fieldset className="min-w-0" aria-label={t('chat.confirmation.label')}>
      <Strip>
        <ItemContent className="min-w-48">
          <ItemTitle>{t(isPending ? 'chat.confirmation.processing' : 'chat.confirmation.question')}</ItemTitle>
          {domainId && <Target id={domainId} />}
          <ItemDescription>{t(`chat.confirmation.${description}`)}</ItemDescription>
        </ItemContent>
        <ItemActions className="ml-auto">
          <Button size="sm" variant="outline" disabled={disabled} onClick={() => actions?.cancel(spec.proposalId)}>
            {t('chat.confirmation.deny')}
          </Button>
          <Button size="sm" disabled={disabled} onClick={() => actions?.apply(spec)}>
            {isPending ? <Spinner /> : <Check aria-hidden />}
            {isPending
              ? t('chat.confirmation.processing')
              : t(`chat.confirmation.${hasMapping(spec) ? 'createPlan' : 'create'}`)}
          </Button>
        </ItemActions>
      </Strip>
    </fieldset>
  );
}

/** What the agent would set up, and the user's yes or no to it. */
export function ProposalBlock({ spec }: { spec: ProposalBlockSpec }) {
  // The outcome lives outside the component, so it outlasts unmounting, and two blocks with the
  // same proposal id show the same state.
  const outcome = useStore(proposalOutcomes).get(spec.proposalId) ?? IDLE;
  const { creates, columns, rows } = spec.preview ?? {};
  // Anything but an array counts as nothing to list, since calling map on it would break the whole
  // block.
  const created = Array.isArray(creates) ? creates : [];
  // The columns decide whether there is a table: rows without columns are not shown.
  const shownColumns = rowsOf<BlockColumn>(columns);
  return (
    <section className="overflow-hidden rounded-card border border-border bg-card">
      <div className="flex gap-3 p-4">
        <ClipboardList aria-hidden className="mt-0.5 size-4 shrink-0 text-muted-foreground" />
        <div className="min-w-0 flex-1 wrap-anywhere">
          <h4 className="text-title font-semibold">{cellText(spec.title)}</h4>
          <p className="whitespace-pre-wrap text-muted-foreground">{cellText(spec.summary)}</p>
          {created.length > 0 && (
            <ul className="mt-2 flex list-disc flex-col gap-1 pl-4 marker:text-muted-foreground">
              {created.map((entry, index) => (
                <li key={index}>{cellText(entry)}</li>
              ))}
            </ul>
          )}
        </div>
      </div>
      {shownColumns.length > 0 && (
        <BlockTable
          columns={shownColumns}
          rows={rowsOf(rows)}
          className="max-h-72 border-t border-border"
          renderCell={text =>
            WITHOUT_PLACE.includes(text) ? <span className="text-muted-foreground">{text}</span> : text
          }
        />
      )}
      {outcome.status === 'applied' || outcome.status === 'cancelled' ? (
        <Result spec={spec} outcome={outcome} />
      ) : (
        <Confirmation spec={spec} isPending={outcome.status === 'pending'} />
      )}
      {outcome.status === 'failed' && (
        <p role="alert" className="flex gap-2.5 bg-destructive/8 px-4 py-2.5 wrap-anywhere text-destructive-ink">
          <TriangleAlert aria-hidden className="mt-0.5 size-4 shrink-0" />
          {outcome.message}
        </p>
      )}
    </section>
  );
}
