/*
 * Lists the local engines first and the configured providers after them, in one table with a
 * shared row layout. Both lists come from `sources`, and no row appears until both reads have
 * ended. LocalRow and ProviderRow translate their different data into the props of SourceRow,
 * which does the drawing and the choosing. Edits are passed up: an engine by its id, a provider as
 * the whole object.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { ConfiguredProvider, EngineInfo } from '#bridge/agent.ts';
import { Badge } from '#page/components/Badge.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { channelOf } from '../providers/providerDraft.ts';
import { usePresetLabels } from '../providers/usePresetLabels.ts';
import { LocalEngineStatus } from './LocalEngineStatus.tsx';
import { SourceRow } from './SourceRow.tsx';
import { isLocalEngine, type ModelSources } from './useModelSources.ts';

interface SourceTableProps {
  sources: ModelSources;
  onEditEngine: (engineId: string) => void;
  onEditProvider: (provider: ConfiguredProvider) => void;
}

/** The tools of this machine, then the vendors that the user has connected. */
export function SourceTable({ sources, onEditEngine, onEditProvider }: SourceTableProps) {
  const { t } = useTranslation('agent');
  const { engines, providers } = sources;
  // The engine list also holds entries that belong to configured providers. Those are left out
  // here, since ProviderRow looks them up by id and would otherwise show them a second time.
  const local = (engines.data ?? []).filter(isLocalEngine);
  const configured = providers.data?.configured ?? [];
  // A list that couldn't be read also counts as empty here, so the hint for an empty table is
  // shown only if neither read has failed.
  const isEmpty = local.length + configured.length === 0;
  // Only the first failure is shown, with engines before providers. One panel is enough because
  // its retry reads both again, together with the defaults. Rows from a read that has data still
  // stand below the panel.
  const failed = [engines, providers].find(({ cause }) => cause);
  // The order must match the four cells of SourceRow and the four `col` widths below. Each key is
  // also the React key of its heading, so none may occur twice.
  const headings = ['provider.colName', 'provider.colChannel', 'models.available', 'provider.colActions'];
  return (
    <div className="@container overflow-x-auto">
      <table className="w-full min-w-160 table-fixed border-separate border-spacing-0">
        <colgroup>
          <col />
          <col className="w-[clamp(144px,26cqw-60px,340px)]" />
          <col className="w-[clamp(156px,20.5cqw,312px)]" />
          <col className="w-[clamp(200px,22cqw,340px)]" />
        </colgroup>
        <thead>
          <tr className="h-7 *:border-t *:border-rule">
            {headings.map(heading => (
              <th
                key={heading}
                className="truncate pr-1 pl-3 text-left text-[11px] leading-4 font-medium tracking-[0.04em] text-muted-foreground uppercase first:pl-4 last:pr-4 last:text-right"
              >
                {t(heading)}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {engines.loading || providers.loading ? (
            <WholeRow>
              <LoadingState variant="table" />
            </WholeRow>
          ) : (
            <>
              {failed && (
                <WholeRow>
                  <StatePanel
                    variant="inline"
                    kind="error"
                    error={failed.cause}
                    onRetry={sources.refresh}
                    className="px-4 py-3"
                  />
                </WholeRow>
              )}
              {isEmpty && !failed && (
                <WholeRow>
                  <p className="p-6 text-center text-muted-foreground">{t('provider.addedEmpty')}</p>
                </WholeRow>
              )}
              {local.map(engine => (
                <LocalRow key={engine.id} engine={engine} sources={sources} onEdit={() => onEditEngine(engine.id)} />
              ))}
              {configured.map(provider => (
                <ProviderRow
                  key={provider.id}
                  provider={provider}
                  sources={sources}
                  onEdit={() => onEditProvider(provider)}
                />
              ))}
            </>
          )}
        </tbody>
      </table>
    </div>
  );
}

/**
 * Gives a message the full width of the table. `colSpan` must equal the number of columns, so a
 * new column has to be counted here too.
 */
function WholeRow({ children }: { children: ReactNode }) {
  return (
    <tr>
      <td colSpan={4} className="border-t border-rule">
        {children}
      </td>
    </tr>
  );
}

interface RowProps {
  sources: ModelSources;
  onEdit: () => void;
}

/**
 * Fills a row from the engine alone. `row` passes `sources` and `onEdit` through unchanged.
 */
function LocalRow({ engine, ...row }: RowProps & { engine: EngineInfo }) {
  const { t } = useTranslation('agent');
  // The reason is shown only for an engine that is neither available nor has setup data, which is
  // when the badge can say no more than that it is unavailable.
  const { label, logo, available, setup, reason } = engine;
  return (
    <SourceRow
      {...row}
      engine={engine}
      logo={logo}
      name={label}
      badge={<LocalEngineStatus engine={engine} />}
      detail={available || setup ? undefined : reason}
      channel={<Badge variant="secondary">{t('provider.localChannel')}</Badge>}
    />
  );
}

/**
 * Joins three things by id: the provider itself, the engine with the same id, which brings the
 * models, and the preset it was made from, which brings logo and channel. If no engine matches,
 * the row stays but nothing can be chosen in it.
 */
function ProviderRow({ provider, ...row }: RowProps & { provider: ConfiguredProvider }) {
  const { t } = useTranslation('agent');
  const { presetName, channelShort } = usePresetLabels();
  const { engines, providers } = row.sources;
  // Without a matching preset, the logo, the detail and the channel badges are left out, and the
  // provider's own name remains.
  const preset = providers.data?.presets.find(({ id }) => id === provider.presetId);
  const channel = preset && channelOf(preset, provider.channel);
  // The region badge is drawn only if the channel has both endpoints, since with one there is
  // nothing to tell apart. This `cn` is an endpoint, not the class name helper.
  const { intl, cn } = channel?.endpoints ?? {};
  return (
    <SourceRow
      {...row}
      engine={engines.data?.find(({ id }) => id === provider.id)}
      logo={preset?.logo}
      name={provider.name}
      detail={preset && presetName(preset)}
      channel={
        channel && (
          <>
            <Badge variant="secondary" title={channelShort(provider.presetId, channel)}>
              {channelShort(provider.presetId, channel)}
            </Badge>
            {intl && cn && (
              <Badge variant="secondary">{t(provider.region === 'cn' ? 'provider.cn' : 'provider.global')}</Badge>
            )}
          </>
        )
      }
    />
  );
}
