/*
 * Shows provider logos, avatars, currency flags and currency selectors, including inputs they have
 * no entry for. The lists of providers, sizes and currencies are taken from the configuration and
 * components themselves, so additions there appear here without an edit. The chosen currency is
 * the one piece of state.
 */
import { useState } from 'react';
import { CurrencyFlag } from '../components/CurrencyFlag.tsx';
import { CurrencySelector } from '../components/CurrencySelector.tsx';
import { KubernetesLogo } from '../components/KubernetesLogo.tsx';
import { ProviderLogo, SIZE_CLASS } from '../components/ProviderLogo.tsx';
import { ScopeAvatar } from '../components/ScopeAvatar.tsx';
import { DEFAULT_CURRENCY_OPTIONS } from '../config/currency.ts';
import { PROVIDER_NAMES, providerName } from '../config/providers.ts';
import { Specimen, Specimens } from './Specimen.tsx';

/**
 * Object.keys is typed as string[], so the cast restores the size names that ProviderLogo expects.
 * The logos appear in the key order of SIZE_CLASS.
 */
const logoSizes = Object.keys(SIZE_CLASS) as (keyof typeof SIZE_CLASS)[];
/**
 * Covers one word, several words, a separator, Chinese characters, an emoji joined from several
 * code points, a single letter and an empty name. The names are also React keys, so they must stay
 * distinct.
 */
const names = ['Fernhill', 'Fernhill Games', 'Oakwell · Logistics', 'Studio North', '财务部', '👩‍💻 Platform', 'U', ''];

export function ProvidersSection() {
  // The three selectors share this value, so a choice in one shows in the others.
  const [currency, setCurrency] = useState('EUR');
  // 'XAF' and an empty code are appended to the default currencies. Codes serve as keys, so an
  // appended one must not already be among the defaults.
  return (
    <Specimens>
      <Specimen name="ProviderLogo" className="grid grid-cols-3 gap-y-2">
        {Object.keys(PROVIDER_NAMES).map(code => (
          <span key={code} className="flex min-w-0 items-center gap-2">
            <ProviderLogo type={code} size="xs" />
            <ProviderLogo type={code} />
            <span className="truncate">{providerName(code)}</span>
          </span>
        ))}
      </Specimen>
      <div className="space-y-6">
        <Specimen name="ProviderLogo in all sizes; a provider that nobody knows">
          {logoSizes.map(size => (
            <ProviderLogo key={size} type="AlibabaCloud" size={size} />
          ))}
          <ProviderLogo type="SomeNewCloud" />
        </Specimen>
        <Specimen name="KubernetesLogo">
          <KubernetesLogo />
          <KubernetesLogo size={32} />
        </Specimen>
        <Specimen name="ScopeAvatar">
          {names.map(name => (
            <span key={name} className="flex items-center gap-1.5">
              <ScopeAvatar name={name} size="xs" />
              <ScopeAvatar name={name} size="sm" />
              <ScopeAvatar name={name} />
              {name}
            </span>
          ))}
        </Specimen>
        <Specimen name="CurrencyFlag">
          {[...DEFAULT_CURRENCY_OPTIONS, 'XAF', ''].map(code => (
            <CurrencyFlag key={code} currency={code} />
          ))}
        </Specimen>
        <Specimen name="CurrencySelector: field, toolbar, without an engine">
          <CurrencySelector source="local" currency={currency} onChange={setCurrency} className="w-40" />
          <CurrencySelector source="local" variant="toolbar" currency={currency} onChange={setCurrency} />
          <CurrencySelector variant="toolbar" currency={currency} onChange={setCurrency} />
        </Specimen>
      </div>
    </Specimens>
  );
}
