import type { KnowledgeSource } from '#shared/knowledge/answers/sources';
import type { World } from '../../world';

/** A passage of a document, without a line break. */
export type Excerpt = NonNullable<KnowledgeSource['detail']>;

const NOTES = { documentId: '6f1d2c3b-8a47-4e59-9c10-2b7e5d4a3f61', title: '订单系统复盘' };

const PASSAGES: readonly [topic: RegExp, passage: string][] = [
  [/介绍|项目|订单/, '订单服务拆分之后，下单接口的 P99 从 800 毫秒降到 120 毫秒。'],
  [/十倍|限流|削峰/, '大促峰值是平日的十二倍，靠网关限流和消息队列削峰平稳度过。'],
  [/扣款|幂等/, '支付请求以唯一编号去重，上线两年没有出现过重复扣款。'],
];

/** The one way from knowledge bases into answers: the passages, five at most, that bear on a text. */
export function excerptsFor(_world: World, _interviewId: string, text: string): Excerpt[] {
  return PASSAGES.filter(([topic]) => topic.test(text)).map(([, excerpt]) => ({
    ...NOTES,
    versionNumber: 1,
    excerpt,
    start: 0,
    end: excerpt.length,
    pages: [1],
  }));
}
