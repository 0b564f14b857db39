/*
 * Makes cost rows and a small translator for tests, so that a test spells out just the fields it
 * is about. The caller's fields are spread last and win over the defaults; the payment is given as
 * a plain number and expanded by money.
 */
import type { TFunction } from 'i18next';
import { money } from '#common/billFixtures.ts';
import type { K8sBill } from '#page/api/K8sService.ts';

/** A cost row of a test. */
export const k8sRow = ({ payment, ...row }: Partial<Omit<K8sBill, 'payment'>> & { payment: number }): K8sBill => ({
  clusterId: 'c-1',
  namespace: 'shop',
  workloadKind: 'Deployment',
  workload: 'web',
  category: 'workload',
  product: 'ecs',
  resourceId: 'i-1',
  nodeInstanceId: '',
  isIdle: false,
  timestamp: '2026-11',
  granularity: 'monthly',
  ...money(payment),
  ...row,
});

/**
 * A key that isn't here yields an empty text, on which productLabel falls back to the code: ecs
 * becomes Server, gpu stays gpu.
 */
const texts: Record<string, string> = {
  'product.ecs': 'Server',
  'product.yundisk': 'Disk',
  'composition.idleLabel': 'Spare',
  'composition.noLabel': 'No label',
  'composition.sharedLabel': 'Shared',
  'charts.others': 'Others',
  'charts.total': 'Total',
};

/** The few texts that groups are named with. */
export const k8sTexts = ((key: string) => texts[key] ?? '') as TFunction<'k8s'>;
