import type { SttChannel } from '#shared/audio/channel';
import { emptySttCloses, STT_CLOSE_KINDS, type SttCloses, sttClosesInReport } from './close-kind';
import type { SttProvider } from './credentials';
import type { AnonymousLatencyReport } from './latency';

/** The server takes no more than four hours in one item, and no more than eight items. */
export const MAX_BILLED_SECONDS = 14_400;
export const MAX_USAGE_ITEMS = 8;

/** What one channel used of one provider's model. */
export interface SttUsageItem {
  channel: SttChannel;
  provider: SttProvider;
  model: string;
  billedSeconds: number;
  /** Sessions that became ready. */
  tasks: number;
  /** Sessions that closed without being asked to; `closes` says why. */
  reconnects: number;
  /** Moves away from this provider. */
  failovers: number;
  closes?: SttCloses;
  /** Audio that was lost. */
  gapSeconds: number;
}

export type ReportedUsage = Omit<SttUsageItem, 'closes'> & { closes?: Partial<SttCloses> };

export interface SttReportBody {
  interviewId: string;
  appVersion: string;
  platform: string;
  usage: ReportedUsage[];
  latency?: AnonymousLatencyReport;
}

export const toHundredths = (seconds: number) => Math.round(seconds * 100) / 100;

/** The item with the most billed seconds; of equal ones, the first. */
export function mostUsed(items: readonly SttUsageItem[]): SttUsageItem | undefined {
  return items.toSorted((a, b) => b.billedSeconds - a.billedSeconds)[0];
}

function addItems(sum: SttUsageItem, item: SttUsageItem): SttUsageItem {
  const closes = emptySttCloses();
  for (const kind of STT_CLOSE_KINDS) {
    closes[kind] = (sum.closes?.[kind] ?? 0) + (item.closes?.[kind] ?? 0);
  }
  return {
    ...sum,
    billedSeconds: Math.min(MAX_BILLED_SECONDS, sum.billedSeconds + item.billedSeconds),
    tasks: sum.tasks + item.tasks,
    reconnects: sum.reconnects + item.reconnects,
    failovers: sum.failovers + item.failovers,
    ...((sum.closes || item.closes) && { closes }),
    gapSeconds: toHundredths(sum.gapSeconds + item.gapSeconds),
  };
}

/** One item for each key, in the order of first appearance, named after the most used model. */
function mergeBy(items: readonly SttUsageItem[], keyOf: (item: SttUsageItem) => string) {
  const groups = new Map<string, SttUsageItem[]>();
  for (const item of items) groups.set(keyOf(item), [...(groups.get(keyOf(item)) ?? []), item]);
  return [...groups.values()].map((group): SttUsageItem => {
    const sum = group.reduce(addItems);
    return { ...sum, model: (mostUsed(group) ?? sum).model };
  });
}

/** The usage of all the runs of one interview. */
export function mergeUsageSummaries(lists: readonly (readonly SttUsageItem[])[]): SttUsageItem[] {
  return mergeBy(lists.flat(), ({ channel, provider, model }) => `${channel}|${provider}|${model}`);
}

const whole = (value: number) => (Number.isFinite(value) && value > 0 ? Math.round(value) : 0);

/** As the server takes it: whole numbers, and the models merged when there are too many. */
export function usageInReport(usage: readonly SttUsageItem[]): ReportedUsage[] {
  const items =
    usage.length > MAX_USAGE_ITEMS
      ? mergeBy(usage, ({ channel, provider }) => `${channel}|${provider}`)
      : usage;
  return items.map((item) => {
    const closes = sttClosesInReport(item.closes);
    return {
      channel: item.channel,
      provider: item.provider,
      model: item.model,
      billedSeconds: whole(item.billedSeconds),
      tasks: whole(item.tasks),
      reconnects: whole(item.reconnects),
      failovers: whole(item.failovers),
      gapSeconds: whole(item.gapSeconds),
      ...(closes && { closes }),
    };
  });
}
