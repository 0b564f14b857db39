/*
 * Fixed lists of conversation openers, three actions with an icon each and three shortcuts, whose
 * keys stay literal types.
 */
import { ChartColumn, Lightbulb, type LucideIcon, TriangleAlert } from 'lucide-react';

/** Where a conversation can begin. */
export const STARTER_ACTIONS = [
  { key: 'cost', Icon: ChartColumn },
  { key: 'anomaly', Icon: TriangleAlert },
  { key: 'optimization', Icon: Lightbulb },
] as const satisfies { key: string; Icon: LucideIcon }[];

export const STARTER_SHORTCUTS = ['accounts', 'lastBill', 'resourceUsage'] as const;
