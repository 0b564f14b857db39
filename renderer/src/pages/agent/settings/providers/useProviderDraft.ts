import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { errorMessage } from '#page/api/errorMessage.ts';
import { useIsShown } from '#page/components/useIsShown.ts';
import { inputFor, type ProviderDraft } from './providerDraft.ts';
import type { ProviderVerdict } from './providerTestText.ts';

interface Told extends ProviderVerdict {
  /** A test found it: the user may know better. */
  canSaveAnyway?: boolean;
}

type Work = 'test' | 'models' | 'save';

/** A draft with what the vendor says about it. An answer counts only while the draft that asked is still open. */
export function useProviderDraft(
  initial: ProviderDraft,
  usedModel: string | undefined,
  onClose: (savedId?: string) => void,
) {
  const { t } = useTranslation('agent');
  const [draft, setDraft] = useState(initial);
  const [told, setTold] = useState<Told | null>(null);
  const [work, setWork] = useState<Work | null>(null);
  const [discovered, setDiscovered] = useState<readonly string[]>([]);
  const [search, setSearch] = useState<string | null>(null);
  const isShown = useIsShown();

  /** Undefined: it failed, and the dialog says why; or nobody waits for it any more. */
  const attempt = async <Answer>(what: Work, ask: () => Promise<Answer>): Promise<Answer | undefined> => {
    setWork(what);
    try {
      const answer = await ask();
      return isShown() ? answer : undefined;
    } catch (error) {
      if (isShown()) setTold({ ok: false, message: errorMessage(error) || t('provider.actionFailed') });
      return undefined;
    } finally {
      if (isShown()) setWork(null);
    }
  };
  const { providers } = window.qan.agent;

  const test = async (): Promise<boolean> => {
    const verdict = await attempt('test', () => providers.test(inputFor(draft)));
    if (verdict) setTold({ ...verdict, canSaveAnyway: !verdict.ok });
    return verdict?.ok ?? false;
  };
  const persist = async () => {
    if (usedModel !== undefined && !draft.models.includes(usedModel)) {
      setTold({ ok: false, message: t('provider.switchBeforeRemove') });
      return;
    }
    const savedId = await attempt('save', () => providers.save(inputFor(draft)));
    if (savedId) onClose(savedId);
  };
  return {
    draft,
    told,
    work,
    discovered,
    search,
    setSearch,
    change: (part: Partial<ProviderDraft>) => {
      setDraft({ ...draft, ...part });
      setTold(null);
    },
    /** Nothing that the vendor said on the old road holds on the new one. */
    replace: (next: ProviderDraft) => {
      setDraft(next);
      setTold(null);
      setDiscovered([]);
      setSearch(null);
    },
    test,
    persist,
    async save() {
      if (await test()) await persist();
    },
    async remove() {
      const removed = await attempt('save', async () => {
        await providers.remove(draft.id!);
        return true;
      });
      if (removed) onClose();
    },
    async loadModels() {
      const answer = await attempt('models', () => providers.models(inputFor(draft)));
      if (!answer) return;
      setDiscovered(answer.models);
      setTold(answer.ok ? null : answer);
      if (answer.ok) setSearch('');
    },
  };
}
