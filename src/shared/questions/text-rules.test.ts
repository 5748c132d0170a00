/*
 * Pins down how recognised speech, Chinese, English and mixed, is judged: whether it asks
 * something, is finished, goes on from or adds to an earlier question, and how alike two texts
 * are. Tables of whole sentences do most of it, and many rows are near twins with different
 * results, so that a rule loosened for one can show up in the other. Last come long repetitive
 * texts, timed against a plain text of the same length.
 */
import { expect, test } from 'vitest';
import { shortestRunMs } from '#shared/time/testing/shortest-run';
import {
  continuesQuestion,
  echoSimilarity,
  isBackchannel,
  isComplete,
  isForEverybody,
  isOpenRequest,
  isSupplement,
  mergeLength,
  normalizeQuestion,
  questionScore,
  textDistance,
} from './text-rules';

// Each row has the level, then the reasons in order. A reason doesn't settle the level: 'Why' has
// the same interrogative as 'Why?', but is NONE without the mark, and the mark alone leaves
// 'Really?' at NONE. Who acts matters too: 我是今天的面试官，先做个自我介绍吧 asks, whereas in 我先做个自我介绍吧 the
// speakers mean themselves. Nor are the names of reasons literal: 政治面貌 and 'how we handle errors'
// get second-person with neither 你 nor 'you' in them.
test.each([
  ['', 'NONE filler'],
  ['好的。', 'NONE filler'],
  ['That makes sense.', 'NONE filler'],
  ['你好，请做一下自我介绍。', 'STRONG imperative'],
  ['你能介绍一下这个项目吗？', 'STRONG imperative particle question-mark'],
  ['你之前做过什么', 'STRONG interrogative'],
  ['为啥？', 'STRONG interrogative question-mark'],
  ['为什么，', 'STRONG interrogative'],
  ['是不是', 'NONE interrogative'],
  ['几个月。', 'NONE interrogative'],
  ['怎么讲，', 'NONE interrogative'],
  ['说说', 'STRONG imperative'],
  ['我们做了什么', 'NONE'],
  ['没什么问题', 'NONE'],
  ['接下来三个月有什么目标。', 'STRONG interrogative'],
  ['我先给你介绍一下我们公司的情况', 'NONE'],
  ['我先给你介绍一下，然后你说说看法', 'STRONG imperative'],
  ['我们在做支付，主要看怎么对账。', 'NONE'],
  ['关于怎么分工，我跟你说一下。', 'NONE'],
  ['那我们开始吧，先做个自我介绍', 'STRONG imperative'],
  ['我是今天的面试官，先做个自我介绍吧', 'STRONG imperative'],
  ['我先做个自我介绍吧', 'NONE'],
  ['那我们开始吧，先介绍一下我们公司', 'NONE'],
  ['那我们开始吧 先给您说一下今天的流程', 'NONE'],
  ['先自我介绍一下，然后我介绍一下我们公司', 'STRONG imperative'],
  ['介绍一下你对我们公司的了解', 'STRONG imperative'],
  ['介绍一下我们公司最吸引你的地方', 'STRONG imperative'],
  ['请介绍一下我们的产品', 'STRONG imperative'],
  ['介绍一下我们刚才说的项目', 'STRONG imperative'],
  ['说一下今天这道题的思路', 'STRONG imperative'],
  ['你可以先介绍一下今天带来的作品', 'STRONG imperative'],
  ['有没有什么想问的', 'STRONG interrogative'],
  ['客人说菜里有头发，咋处理', 'STRONG interrogative'],
  ['你家是哪的', 'STRONG interrogative'],
  ['没啥区别', 'NONE'],
  ['后厨那边不怎么忙', 'NONE'],
  ['不管怎么改，很多大公司都在用这几个', 'NONE'],
  ['那个平台用过没', 'STRONG interrogative'],
  ['用过没', 'STRONG interrogative'],
  ['早班能上不', 'STRONG interrogative'],
  ['夜班你行不行', 'STRONG interrogative'],
  ['不不不，那个先放着', 'NONE'],
  ['没有没有，挺好的', 'NONE'],
  ['不是不是不是', 'NONE'],
  ['你是不是不是本地人', 'STRONG interrogative'],
  ['离地铁没多远，没几个人开车', 'NONE'],
  ['你啥也不用带', 'WEAK second-person'],
  ['就算你没做过，也没关系', 'WEAK second-person'],
  ['那就算一下复杂度', 'STRONG imperative'],
  ['现在有的同事还没', 'NONE'],
  ['我们一般不', 'NONE'],
  ['工资呢，试用期六千五', 'NONE'],
  ['想做管理呢，还是走技术路线', 'STRONG particle'],
  ['那你先解释下闭包', 'STRONG imperative'],
  ['设计一个秒杀系统', 'STRONG imperative'],
  ['评价你的上一任领导', 'STRONG imperative'],
  ['比如讲一个你最自豪的项目', 'STRONG interrogative'],
  ['讲1个项目', 'STRONG imperative'],
  ['讲2个优点', 'STRONG imperative'],
  ['比如说一个客户，他天天来', 'NONE'],
  ['他说下班以后再看，讲下一个问题', 'NONE'],
  ['画个图就清楚了', 'NONE'],
  ['说一个就行', 'NONE'],
  ['先说一下今天的流程，大概半小时，然后请做个自我介绍', 'STRONG imperative'],
  ['我们会请讲师来介绍一下', 'NONE'],
  ['请先稍等一下', 'NONE'],
  ['时间到，请回答。', 'NONE'],
  ['时间到，请你先回答。', 'WEAK second-person'],
  ['面试马上开始，请做好准备', 'NONE'],
  ['请你把摄像头打开', 'WEAK second-person'],
  ['好，请你继续。', 'WEAK second-person'],
  ['请你继续往下分析', 'STRONG imperative'],
  ['请列举三条理由', 'STRONG imperative'],
  ['请简要阐述应对措施', 'STRONG imperative'],
  ['请分析师来讲一次课', 'NONE'],
  ['对此有何看法', 'STRONG interrogative'],
  ['不管有何建议，都写在这张纸上', 'NONE'],
  ['时间到，请回答这个问题。', 'STRONG imperative'],
  ['请以灯塔为题，发表一段演讲', 'STRONG imperative imperative'],
  ['系统先收请求，再慢慢处理，对吧？', 'WEAK second-person'],
  ['这种说法对不对？', 'STRONG question-mark'],
  ['你先讲讲项目，好吧？', 'STRONG imperative question-mark'],
  ['然后呢？', 'NONE particle question-mark'],
  ['你在银行工作过。', 'WEAK second-person'],
  ['用两个栈实现一个队列', 'STRONG imperative'],
  ['我们用两个集群做容灾', 'NONE'],
  ['解释多态', 'STRONG imperative'],
  ['解释得很清楚', 'NONE'],
  ['分享一次失败的经历', 'STRONG imperative'],
  ['你分享一下屏幕', 'WEAK second-person'],
  ['进程和线程的区别', 'STRONG interrogative'],
  ['进程和线程的区别，很多人都答不好', 'NONE'],
  ['你带过三个人的团队', 'WEAK second-person'],
  ['是税前还是税后', 'STRONG interrogative'],
  ['有什么影响', 'STRONG interrogative'],
  ['有什么消息我们会通知你', 'WEAK second-person'],
  ['我想跟你聊聊我们公司', 'NONE'],
  ['政治面貌', 'WEAK second-person'],
  ['怎么写都可以', 'NONE'],
  ['你为什么也想转行', 'STRONG interrogative'],
  ['申请说明在附件里', 'NONE'],
  ['先说一下我们刚才那道题', 'STRONG imperative'],
  ['有什么问题可以找人事', 'NONE'],
  ['放行还是返工', 'WEAK second-person'],
  ['工作几年了', 'STRONG interrogative'],
  ['这几年都不错', 'NONE'],
  ['你是哪里人 家里几口人', 'STRONG interrogative interrogative'],
  ['这个项目what was the hardest part', 'STRONG interrogative'],
  ['我们换英文吧 tell me about yourself', 'STRONG imperative'],
  ['我们用的是 design tools', 'NONE'],
  ['我们会introduce you to the team', 'NONE'],
  ['喂，你还在吗，我这边听不到你了。', 'WEAK particle'],
  ['好，听到了，你现在是在职还是离职。', 'STRONG interrogative'],
  ['你期望薪资多少，能听到吧', 'STRONG interrogative'],
  ['你有驾照吗，能听到吧', 'STRONG particle'],
  ['说一下你的离职原因，声音大一点。', 'STRONG imperative'],
  ['这边五月刚装修完是吧？', 'WEAK second-person'],
  ['你带过团队是吧？', 'STRONG question-mark'],
  ['Hello? Hello?', 'NONE filler'],
  ['喂，喂，你好？', 'NONE filler'],
  ['What did you just say, the line is really bad.', 'WEAK interrogative'],
  ['Okay the mic works so are you currently employed.', 'STRONG interrogative'],
  ["We moved here in May, didn't we?", 'WEAK second-person'],
  ["You've managed a team before, right?", 'STRONG question-mark'],
  ['Can you walk me through your last project?', 'STRONG interrogative question-mark'],
  ['Okay, great. Um, please tell me more.', 'STRONG imperative'],
  ['So, to start, tell me about yourself.', 'STRONG imperative'],
  ['Good, tell me a bit about yourself', 'STRONG imperative'],
  ['Nice to meet you, Sarah, walk me through your day.', 'STRONG imperative'],
  ['Customers come in, tell us what they need', 'NONE'],
  ['Why?', 'STRONG interrogative question-mark'],
  ['Why', 'NONE interrogative'],
  ['Really?', 'NONE question-mark'],
  ['However it went well', 'NONE'],
  ['So you worked at a bank', 'WEAK second-person'],
  ['Thanks for taking your time today.', 'NONE'],
  ['If you joined us, what would you change first.', 'STRONG interrogative'],
  ['You sit with sales, so would you mind the noise.', 'STRONG interrogative'],
  ['If they don’t know you, can you introduce yourself.', 'STRONG interrogative'],
  ['On the product side, is there any risk.', 'STRONG interrogative'],
  ['So you can you can skip it', 'WEAK second-person'],
  ['The teams are you know small', 'WEAK second-person'],
  ['Not only will you write code, you run it, too.', 'WEAK second-person'],
  ['Only after three months can you choose.', 'WEAK second-person'],
  ['So the next steps are you meet the team.', 'WEAK second-person'],
  ['Let me tell you what is this role about.', 'NONE'],
  ['That is our team, which is one of the biggest.', 'NONE'],
  ['What we do is live feedback.', 'NONE'],
  ['So imagine I’m an angry customer.', 'WEAK second-person'],
  ['How we can help is by listening.', 'NONE'],
  ['How we can sort a map', 'STRONG interrogative'],
  ['If it is a map, why we need an interface.', 'STRONG interrogative'],
  ['Next question, why we use threads', 'STRONG interrogative'],
  ['how we handle errors', 'WEAK second-person'],
  ['When it is full, the lamp goes on.', 'NONE'],
  ['My mother was a nurse, and so was I.', 'NONE'],
  ['Any questions for us', 'STRONG interrogative'],
  ['Any user could see it', 'NONE'],
  ['Any questions, just call', 'NONE'],
  ['You led a team and I want to understand how', 'STRONG imperative'],
  ['That’s all I want to know.', 'NONE'],
  ['I’m just wondering how you did that', 'STRONG imperative'],
  ['I’m curious how you did that', 'STRONG imperative'],
  ["I'm curious.", 'NONE'],
  ["I'm just curious, because we had that, too.", 'NONE'],
  ['Now sell me this pen', 'STRONG imperative'],
  ['What I’d like you to do is write a function', 'STRONG imperative'],
  ['好，那what was your role', 'STRONG interrogative'],
  ['OK 那tell me about a project', 'STRONG imperative'],
  ['最后一个问题，that makes sense。Describe your team。', 'STRONG imperative'],
  ['嗯，give me a second', 'NONE'],
  ['他说can you do it就走了', 'NONE'],
  ['那Redis？', 'STRONG question-mark'],
  ['那我们开始吧，David，tell me about yourself', 'STRONG imperative'],
  ['OK，walk me through your day', 'STRONG imperative'],
  ['你带过团队，那how many people', 'STRONG interrogative'],
  ['你怎么看，take your time', 'STRONG interrogative'],
  ['等一下啊，Emma，do you need a list', 'NONE'],
  ['David，do you know Python', 'STRONG interrogative'],
  ['我们在三楼，which is quite high', 'NONE'],
  ['，Walk me through your last project.', 'STRONG imperative'],
  ['介绍1下这个项目', 'STRONG imperative'],
  ['讲1讲缓存', 'STRONG imperative'],
  ['他说1下子就会了', 'NONE'],
  ['反转一个单链表', 'STRONG imperative'],
  ['统计每天的新增用户数', 'STRONG imperative'],
  ['统计你的工龄，是从签合同那天开始', 'WEAK second-person'],
  ['计算个税的时候，系统会带出来', 'WEAK second-person'],
  ['反转个链表', 'WEAK second-person'],
  ['分析每天的数据', 'NONE'],
  ['有一个数组，把零移到末尾', 'WEAK second-person'],
  ['第一题是合并区间', 'WEAK second-person'],
  ['合并之后团队变大了', 'NONE'],
  ['求职的人很多', 'NONE'],
  ['计算机专业的比较多', 'NONE'],
  ['请求每秒一万个', 'NONE'],
  ['设计部在三楼', 'NONE'],
  ['Given an array, return its sum', 'STRONG imperative'],
  ['Merge k sorted lists', 'STRONG imperative'],
  ['Given a choice, I would stay', 'WEAK second-person'],
  ['Given that we are late, I will be quick', 'NONE'],
])('%j scores %s', (text, expected) => {
  // Joined into one string, the reasons are compared with their order and number: 请以灯塔为题，发表一段演讲
  // has to list imperative twice, and a text without reasons gives the bare level.
  const { level, reasons } = questionScore(text);
  expect([level, ...reasons].join(' ')).toBe(expected);
});

// The limit of 1300 ms is itself too long: 1299 passes, 1300 doesn't. A short time isn't enough,
// since 嗯嗯嗯 fails at 500 ms, where 'Got it.' passes.
test.each([
  ['好的。', 1299, true],
  ['好的。', 1300, false],
  ['嗯嗯嗯', 500, false],
  ['OK', 0, true],
  ['Got it.', 500, true],
])('%j lasting %i ms is a backchannel: %s', (text, durationMs, expected) => {
  expect(isBackchannel(text, durationMs)).toBe(expected);
});

// Without a mark at its end 我们聊聊 fails, yet a mark isn't enough: 然后 and a closing 'the' promise
// more, even before a full stop. A blank after the mark does no harm, and 'that' may close a
// sentence.
test.each([
  ['怎么做？ ', true],
  ['好的。', true],
  ['Tell me about the data.', true],
  ['然后。', false],
  ['我们聊聊', false],
  ['Tell me about the...', false],
  ['你提到一个项目，what was the.', false],
  ['Can you tell me more about that.', true],
])('%j is complete: %s', (text, expected) => {
  expect(isComplete(text)).toBe(expected);
});

// Shared words don't make the same aim: 你先做个自我介绍吧 counts, 你会怎么介绍自己 doesn't. 'Tell me about
// yourself' counts even if more follows or a Chinese lead-in comes before it, while 'yourself' in
// another question doesn't.
test.each([
  ['你先做个自我介绍吧', true],
  ['你会怎么介绍自己', false],
  ['你还有其他问题吗', true],
  ['这段代码有什么问题吗', false],
  ['Tell me about yourself and what you do', true],
  ['What did you learn about yourself', false],
  ['那 tell me about yourself', true],
  ['我们换英文吧，tell me about yourself and your work', true],
])('%j is asked of everybody: %s', (text, expected) => {
  expect(isForEverybody(text)).toBe(expected);
});

// A request isn't open once it holds a question of its own: 说一下你的项目经历 is, 说一下你为什么离职 isn't, and 为啥
// counts like 为什么. Asking for the person, as 介绍一下你自己 does, isn't open either. A bare 为什么 is, until
// a question mark closes it. In the last row a second sentence asks something definite.
test.each([
  ['说一下你的项目经历', true],
  ['说一下你为什么离职', false],
  ['说一下你为啥离职', false],
  ['介绍一下你自己', false],
  ['说说你做了什么', false],
  ['为什么', true],
  ['为什么？', false],
  ['Tell me about a time you handled a conflict.', true],
  ['Tell me about yourself.', false],
  ['好的，tell me about a conflict.', true],
  ['Describe the system. How does it scale.', false],
])('%j is an open request: %s', (text, expected) => {
  expect(isOpenRequest(text)).toBe(expected);
});

// The mark of the previous text can decide: 为什么选择我们公司 is new after a question mark, but goes on
// after a comma. After a finished question, a place or an example still belongs to it, and so does
// 哪种, though that holds a question word; 'Explain Redis.' starts afresh.
test.each([
  ['你做过哪些项目？', '嗯，比如最近这半年里做得最久的一个', true],
  ['你做过哪些项目？', '在上一家公司', true],
  ['你用过缓存吗？', '哪种。', true],
  ['你做过哪些项目？', '为什么选择我们公司', false],
  ['你做过哪些项目，', '为什么选择我们公司', true],
  ['What did you build?', 'Um, for example in your last two jobs', true],
  ['What did you build?', 'At the bank.', true],
  ['What did you build?', 'Explain Redis.', false],
])('after %j, %j goes on: %s', (previous, text, expected) => {
  expect(continuesQuestion(previous, text)).toBe(expected);
});

// The new text comes first here and the question second, the other way round from the table above.
// A correction or an announced addition needs no shared word. Otherwise sharing the topic helps
// only what doesn't ask: 缓存穿透的处理 adds to the question, 缓存穿透是什么 is another one.
test.each([
  ['嗯，不对，是后端', '你做过前端吗？', true],
  ['，不对，是后端', '你做过前端吗？', true],
  ['不是前端，是后端', '你做过什么？', true],
  ['我补充一下，重点讲召回', '推荐系统怎么做？', true],
  ['缓存穿透的处理', '缓存穿透怎么处理？', true],
  ['缓存穿透是什么', '缓存穿透怎么处理？', false],
  ['今天天气不错', '缓存穿透怎么处理？', false],
  ['Actually, I meant the backend.', 'What did you build?', true],
  ['The cache layer.', 'How does the cache work?', true],
  ['How does the cache fail', 'How does the cache work?', false],
])('%j supplements %j: %s', (text, question, expected) => {
  expect(isSupplement(text, question)).toBe(expected);
});

// From 'kitten' to 'sitting' takes 3 edits, and the longest common subsequence is 'ittn' with 4
// letters, each over the longer length 7. The shares needn't add up to 1: 'ab' and 'ba' would be 1
// apart and 0.5 alike, and two empty texts are 0 in both. A text of marks alone folds to an empty
// one.
test.each([
  ['abc', 'abd', 1 / 3, 2 / 3],
  ['kitten', 'sitting', 3 / 7, 4 / 7],
  ['Hello, world', 'hello world', 0, 1],
  ['', '', 0, 0],
  ['abc', '。', 1, 0],
  ['', 'abc', 1, 0],
])('%j and %j are %f apart and %f alike', (a, b, distance, similarity) => {
  expect([textDistance(a, b), echoSimilarity(a, b)]).toEqual([distance, similarity]);
});

test('questions are measured and recognised without their marks', () => {
  // Five English words come to 10, not to their 19 letters, and the comma adds nothing to the four
  // Chinese characters.
  expect(['How are you doing today', '你好，世界'].map(mergeLength)).toEqual([10, 4]);
  expect(normalizeQuestion('What is Redis? ')).toBe('whatisredis');
  // The comma at the beginning goes, and the 1 between two 讲 becomes 一. In 21个 both digits stay:
  // the 1 follows a digit, and the 2 isn't directly before 个.
  expect(normalizeQuestion('，讲1讲21个')).toBe('讲一讲21个');
});

/**
 * One figure covers five rules, so a slow pattern in any of them raises it. The results are
 * dropped; isSupplement gets the text twice, to have a long question as well.
 */
function judgeMs(text: string): number {
  return shortestRunMs(() => {
    questionScore(text);
    isComplete(text);
    isSupplement(text, text);
    isOpenRequest(text);
    isForEverybody(text);
  });
}

/** Partials are judged again and again. */
test.each(['请', '有', '过没', '自我介绍', '卡了', '听得', '。', '好，', '中 ', 'a '])(
  'a long text of %j takes hardly longer than a plain one',
  (sign) => {
    // Each sign fills exactly 50,000 code units, so the whole is 100,002 long. The 中 after each
    // run makes a pattern fail that wants the run at the end; trying again from every place in the
    // run would take about 50,000²/2 = 1.25 billion steps.
    const text = `${sign.repeat(50_000 / sign.length)}中`.repeat(2);
    // With the same length on both sides, the limit is a ratio and hangs little on the speed of
    // the machine.
    const plainText = '中'.repeat(text.length);
    // A pattern that goes back over the text would take dozens of times as long.
    expect(judgeMs(text)).toBeLessThan(20 * judgeMs(plainText));
  },
);
