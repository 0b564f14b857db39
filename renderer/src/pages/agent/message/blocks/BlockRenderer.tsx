/*
 * Picks the component for a block by its type and hands the block on as its spec.
 */
import { lazy, memo, Suspense } from 'react';
import { useTranslation } from 'react-i18next';
import type { AgentBlock } from '#bridge/agent.ts';
import { Boundary } from '#page/components/Boundary.tsx';
import { MetricBlock } from './MetricBlock.tsx';
import { ProposalBlock } from '../proposals/ProposalBlock.tsx';
import { TableBlock } from './TableBlock.tsx';

/**
 * Loaded when the first chart is drawn, so that answers without charts don't wait for this module
 * and the chart library it imports.
 */
const ChartBlock = lazy(() => import('./ChartBlock.tsx'));

/** A part of an answer that isn't text. Newer engines may send kinds that this program doesn't know. */
export const BlockRenderer = memo(function BlockRenderer({ block }: { block?: AgentBlock | null }) {
  const { t } = useTranslation('agent');
  // The optional chaining sends a null or missing block to the same placeholder as an unknown
  // type.
  switch (block?.type) {
    case 'metric':
      return <MetricBlock spec={block} />;
    case 'table':
      return <TableBlock spec={block} />;
    case 'chart':
      // Suspense covers the wait with a box of fixed height. Boundary stands outside it, so that
      // it also encloses a failed load of the module.
      return (
        <Boundary resetKey={block}>
          <Suspense fallback={<div className="h-76 rounded-card border border-border bg-card" />}>
            <ChartBlock spec={block} />
          </Suspense>
        </Boundary>
      );
    case 'proposal':
      return <ProposalBlock spec={block} />;
    case undefined:
    default:
      return (
        <div className="rounded-card border border-dashed border-border px-3.5 py-2.5 text-muted-foreground">
          {t('misc.unrenderable')}
        </div>
      );
  }
});
