/*
 * Keeps experience cards in a zustand store where events change them through one shared reducer.
 * The store starts with no cards and no current one, so whoever wants the samples has to call
 * `ensureLoaded` first. That sends them through the same `dispatch` as later events.
 */
import { create } from 'zustand';
import {
  type ExperienceCard,
  type ExperienceCardsEvent,
  type ExperienceCardsState,
  experienceCardsReducer,
} from '#shared/resumes/experience-cards';

/**
 * Spread first in a sample, so that the sample's own fields win: 'sample-3' keeps its situation
 * and result and lacks only the action.
 */
const UNWRITTEN = { situation: '', action: '', result: '', status: 'draft' } as const;

/**
 * Two are confirmed and four are drafts, which run from one missing field in 'sample-3' to all
 * three in 'sample-6'.
 */
const SAMPLE_EXPERIENCE_CARDS: readonly ExperienceCard[] = [
  {
    id: 'sample-1',
    title: '订单服务拆分',
    meta: '示例公司A · 后端开发 · 2023',
    situation: '订单和库存挤在一个服务里，大促时互相拖慢。',
    action: '按读写路径拆成两个服务，用消息队列同步库存，分三批切流。',
    result: '大促期间下单接口的 P99 从 900 毫秒降到 220 毫秒。',
    status: 'confirmed',
  },
  {
    id: 'sample-2',
    title: '慢查询治理',
    meta: '示例公司A · 后端开发 · 2023',
    situation: '报表库每天有上百条慢查询告警。',
    action: '按耗时排出前 20 条，补联合索引，把深分页改成游标。',
    result: '告警减少九成，报表导出从 40 秒缩短到 6 秒。',
    status: 'confirmed',
  },
  {
    ...UNWRITTEN,
    id: 'sample-3',
    title: '支付回调重复入账',
    meta: '示例公司A · 后端开发 · 2022',
    situation: '支付渠道重试回调，少数订单被重复入账。',
    result: '上线后半年没有再出现重复入账。',
  },
  {
    ...UNWRITTEN,
    id: 'sample-4',
    title: '灰度发布流程',
    meta: '示例公司A · 后端开发 · 2022',
    situation: '每次发布都是全量，出了问题只能整体回滚。',
    action: '接入按用户分组的灰度开关，写了自动回滚的检查脚本。',
  },
  {
    ...UNWRITTEN,
    id: 'sample-5',
    title: '日志检索工具',
    meta: '示例公司B · 后端开发实习 · 2021',
    action: '写了一个按请求编号串联多个服务日志的小工具。',
  },
  {
    ...UNWRITTEN,
    id: 'sample-6',
    title: '接口文档整理',
    meta: '示例公司B · 后端开发实习 · 2021',
  },
];

interface ExperienceCardsStore extends ExperienceCardsState {
  loaded: boolean;
  dispatch(event: ExperienceCardsEvent): void;
  ensureLoaded(): void;
}

/** Dormant: no page shows these cards, and the server has none, so it holds samples. */
export const useExperienceCardsStore = create<ExperienceCardsStore>()((set, get) => ({
  cards: [],
  currentId: null,
  loaded: false,

  // zustand merges what the reducer returns into the store, so `loaded` and the functions outlive
  // an event.
  dispatch: (event) => set((state) => experienceCardsReducer(state, event)),

  ensureLoaded() {
    // A second load would put the samples back over what has been done with them since.
    if (get().loaded) return;
    get().dispatch({ type: 'load', cards: SAMPLE_EXPERIENCE_CARDS });
    set({ loaded: true });
  },
}));
