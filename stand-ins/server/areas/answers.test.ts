import { afterAll, beforeEach, expect, test } from 'vitest';
import { bearer, Connection } from '#shared/api/connection';
import { dataRecords } from '#shared/api/event-stream';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { LOGIN } from '../seed';
import { startServer } from '../server';
import { TestClient } from '../test-client';
import { introductionFrom } from './answers-introduction';
import { answerTo } from './answers-model';
import { PROCESSED_MS } from './knowledge/records';
import { EMPTY_BASE, NOTES_BASE } from './knowledge/seed';
import { SEED_RESUMES } from './resumes-seed';

const resumeId = SEED_RESUMES[0]?.id;
const NURSE = {
  basic: { name: '王敏', workYears: '6 年' },
  experience: [
    {
      company: '江城医院',
      title: '护师',
      description: '1. 负责 42 张床位；带教 8 人。\n• 穿刺成功率 98%\n零压疮',
    },
  ],
  skills: ['静脉输液；心电监护', '作品集 wangmin.example.com', '其他：做事细致，遇事不慌。'],
};

const server = await startServer({ clock: new FakeClock(Date.now()) });
const client = new TestClient(server.url);
afterAll(() => server.close());
beforeEach(() => {
  server.steer.reset();
  server.steer.always('*').stream({ everyMs: 0 });
  client.token = server.steer.signIn(LOGIN.phone, 'a'.repeat(64)).token;
});

async function begin(more = {}): Promise<string> {
  const form = { resumeId, position: '护师', round: '一面', positionCategory: 'other' };
  const style = { answerDepth: 'standard', answerTone: 'natural' };
  return (await client.ask<{ id: string }>('POST /interviews', { ...form, ...style, ...more })).id;
}

async function addPairs(...pairs: string[][]): Promise<void> {
  for (const [question, answer] of pairs) {
    const pair = { operationId: crypto.randomUUID(), question, answer };
    await client.ask(`POST /knowledge/bases/${EMPTY_BASE}/qa`, pair);
  }
  server.steer.passTime(PROCESSED_MS);
}

/** Asks in an interview with these knowledge bases. */
async function interviewWith(...baseIds: string[]) {
  const id = await begin({ knowledgeSelection: { protocolVersion: 1, baseIds } });
  return (question: string) => {
    const operationId = crypto.randomUUID();
    const asked = { protocolVersion: 1, operationId, question, sourceType: 'voice' };
    return streamed(`/knowledge/interviews/${id}/generations`, asked);
  };
}

async function streamed(path: string, body: object): Promise<string> {
  const headers = bearer(client.token);
  const connection = new Connection({ base: server.url, fetch, clock: new FakeClock(), headers });
  const reply = await connection.open({ method: 'POST', path, body });
  const texts: unknown[] = [];
  for await (const { chunk, text } of dataRecords(reply)) texts.push(chunk ?? text);
  return texts.join('');
}

test.each([
  ['你之前带过团队，是吧？', true],
  ['喂，你还在吗，我这边听不到你了', false],
  ['你平时戴耳机吗，戴的话你习惯哪种', true],
])('%s is a question: %s', async (text, isQuestion) => {
  const about = { interviewId: await begin(), text };
  expect(await client.ask('POST /ai/detect-question', about)).toMatchObject({ isQuestion });
});

test('the chosen résumé answers for its person; one that is deleted meanwhile leaves general advice', async () => {
  const interviewId = await begin();
  const ask = (questionText: string) =>
    streamed('/ai/generate-answer', { interviewId, questionText });
  const introduction = '先做个自我介绍吧';
  expect(await ask(introduction)).toContain('商家结算台');

  await client.ask(`PUT /resumes/${resumeId}/parsed`, { parsedData: NURSE });
  expect((await ask(introduction)).split('\n\n')).toEqual([
    '您好，我叫王敏，有 6 年工作经验，最近的经历是**江城医院 · 护师**。',
    '- 负责 42 张床位\n- 带教 8 人\n- 穿刺成功率 98%',
    '我的专业技能有：静脉输液、心电监护。',
  ]);
  expect(await ask('Tell me about yourself.')).toMatch(/^Hello, I'm 王敏\. I have 6 years/);
  for (const question of [
    '你为什么想换工作？',
    '介绍一下自己的缺点',
    'Why do you want this job?',
  ]) {
    expect(await ask(question)).toContain(`关于「${question}」`);
  }
  await client.ask(`DELETE /resumes/${resumeId}`);
  expect(await ask(introduction)).toMatch(/^关于「/);
});

test.each([
  [
    { basic: { name: 7, workYears: 2019 }, experience: [{}, { company: '丰味' }] },
    '您好，最近的经历是**丰味**。',
  ],
  [
    { basic: { name: '李红', workYears: 3 }, skills: ['1. 烘焙', 5] },
    '您好，我叫李红，有 3 年工作经验。\n\n我的专业技能有：烘焙。',
  ],
  [
    {
      basic: { name: '赵强', workYears: '应届' },
      education: [{ school: '财大', degree: '本科；GPA 3.6；主修课程：会计' }],
    },
    '您好，我叫赵强，最近的经历是**财大 · 本科**。',
  ],
  [{ basic: { name: '张三' }, skills: '烘焙' }, ''],
  [null, ''],
])('%j introduces its person with what it says', (resume, introduction) => {
  expect(introductionFrom(resume, '介绍一下自己')).toBe(introduction);
});

test.each([
  ['你最大的缺点是什么？', /估工期/],
  ['我看过你的简历了，为什么想离开现在的公司？', /稳定维护期/],
  ['What are your strengths?', /^My main strength/],
  ['What are your strengths and weaknesses?', /^I \*\*measure.*optimistic/],
  ['来，先聊聊你自己吧。', /^您好/],
  ['你怎么评价一下你自己', /^关于/],
  ['未来三到五年有什么打算？', /^接下来/],
  ['你现在在做什么？', /^关于/],
  ['你是怎么把首屏从4秒降到2秒的？', /^我会\*\*先找瓶颈/],
  ['对账为什么能从两天变成3小时？', /增量计算/],
  ['60 多个图表组件怎么维护？', /公共图层/],
  ['什么时候可以到岗？', /^我还在职/],
  ['你入职多久了？', /^关于/],
  ['如果团队里有人要离职，你怎么办？', /^关于/],
  ['怎么吸引用户？', /^关于/],
  ['什么是虚拟 DOM，有什么优缺点？', /^虚拟 DOM 是/],
  ['微前端有什么缺点', /^微前端是/],
  ['Vue 用过吗？有什么缺点？', /^关于/],
  ['这样做有什么优点？', /^关于/],
  ['流量是怎么获取的', /^关于/],
  ['项目经理怎么带团队', /^关于/],
  ['Redis', /^关于/],
  ['What is a closure?', /^关于/],
])('%s gets a prepared answer only where one is about it', (question, answer) => {
  expect(answerTo(question)).toMatch(answer);
});

test('other people get what holds for everybody, and nothing of the sample person’s story', () => {
  const answers = ['什么是闭包？', '你有什么缺点？'].map((question) => answerTo(question, NURSE));
  expect(answers).toEqual([expect.stringMatching(/^闭包是/), expect.stringMatching(/^关于/)]);
});

test('a question much like an own one gets the own answer, with its source', async () => {
  await addPairs(
    ['最大的缺点', '我有时过于细致。\n\n1. 会反复检查'],
    ['期望薪资', '15K'],
    ['静脉输液时发生外渗怎么处理？', '先停止输液。'],
    ['What is your greatest weakness?', 'I check too often.'],
    ['自我介绍', '我叫王敏。'],
    ['Tell me about yourself', 'My name is Min.'],
    ['进程和线程的区别', '进程有自己的内存。'],
    ['什么是闭包？', '```typescript\nconst f = () => x;\n```'],
  );
  await client.ask(`PUT /resumes/${resumeId}/parsed`, { parsedData: NURSE });
  const ask = await interviewWith(EMPTY_BASE);

  expect(await ask('好的，那说说你最大的缺点吧。')).toMatch(
    /^我有时过于细致。\n\n1. 会反复检查\[K1\]\n\n【参考原文】.*\n- 「我有时过于细致。」\[K1\]$/,
  );
  expect(await ask('讲讲你对闭包的理解')).toContain('\n```\n\n[K1]');
  // Another question about it quotes the line that says something, and no fence of the code.
  expect((await ask('你在项目里哪里用到过闭包？')).match(/- 「.*/g)).toEqual([
    '- 「const f = () => x;」[K1]',
  ]);
  const others: [question: string, answer: RegExp][] = [
    ['你期望的薪资是多少？', /^15K/],
    ['你目前的薪资是多少？', /^关于/],
    ['输液外渗了你怎么处理？', /^先停止输液/],
    ['你最大的优点是什么？', /^关于/],
    ['先做个自我介绍吧', /^我叫王敏/],
    ['Could you introduce yourself?', /^My name is Min/],
    ['线程和进程有什么区别？', /^进程有/],
    ['线程和协程的区别是什么？', /^关于/],
    ['Tell me about your weaknesses.', /^I check too often/],
    ['What are your strengths?', /^关于/],
  ];
  for (const [question, answer] of others) expect(await ask(question)).toMatch(answer);
});

test('what people have noted themselves goes before what is prepared for the sample', async () => {
  await addPairs(
    ['怎么应对流量高峰', '提前一周扩容到三倍。'],
    ['上次一面', '事件循环没答好，回去补。'],
    ['你有什么想问我们的？', '加班多不多？'],
  );
  const ask = await interviewWith(NOTES_BASE, EMPTY_BASE);
  expect(await ask('流量高峰来了你怎么办？')).toMatch(
    /^你的资料里相近的一段：\n\n提前一周扩容到三倍。\[K1\]\n/,
  );
  // What holds for everybody is of use also to whoever has only mentioned it.
  expect(await ask('讲讲事件循环')).toMatch(/^事件循环决定.*相近的一段：\n\n事件循环没答好/s);
  expect(await ask('你还有什么问题要问吗？')).toMatch(/^加班多不多/);
  expect(await ask('如果订单量突然涨了十倍，你会怎么处理？')).toMatch(
    /^我会按\*\*先保命.*- 「大促时订单量涨到平日的十倍以上，.*\[K1\]$/s,
  );
});
