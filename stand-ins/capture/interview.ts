/**
 * What is said in the recorded interview, and when. The files in `interview/` hold one side each, on
 * one time line. A speech synthesiser made them; the people in them are invented.
 */

export type Speaker = 'interviewer' | 'candidate';

export interface SpokenLine {
  speaker: Speaker;
  beginMs: number;
  endMs: number;
  text: string;
}

export const INTERVIEW: readonly SpokenLine[] = [
  {
    speaker: 'interviewer',
    beginMs: 700,
    endMs: 4715,
    text: '你好，欢迎。先请你简单介绍一下自己。',
  },
  {
    speaker: 'candidate',
    beginMs: 5615,
    endMs: 11_033,
    text: '您好，我做了五年前端开发，最近两年负责商家结算台。',
  },
  {
    speaker: 'interviewer',
    beginMs: 11_954,
    endMs: 16_189,
    text: '如果订单量突然涨了十倍，你会怎么处理？',
  },
  {
    speaker: 'candidate',
    beginMs: 17_489,
    endMs: 23_083,
    text: '我会先限流，保护数据库，再用消息队列削峰，最后扩容。',
  },
  {
    speaker: 'interviewer',
    beginMs: 23_983,
    endMs: 27_941,
    text: '那怎么保证同一个订单不会重复扣款？',
  },
  {
    speaker: 'candidate',
    beginMs: 29_141,
    endMs: 34_996,
    text: '每次请求都带上唯一编号，重复的请求直接返回上次的结果。',
  },
  {
    speaker: 'interviewer',
    beginMs: 35_996,
    endMs: 38_805,
    text: '好的。你为什么想换工作？',
  },
  {
    speaker: 'candidate',
    beginMs: 39_905,
    endMs: 44_491,
    text: '我想做更大规模的系统，也想带一个小团队。',
  },
];
