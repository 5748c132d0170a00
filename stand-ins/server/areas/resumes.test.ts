import { strToU8, zipSync } from 'fflate';
import { PDFDocument } from 'pdf-lib';
import { afterAll, beforeEach, expect, test } from 'vitest';
import type { Resume } from '#shared/resumes/resume';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { LOGIN } from '../seed';
import { startServer } from '../server';
import { TestClient } from '../test-client';
import { readResume } from './resumes-reading';
import { CHINESE_RESUME } from './resumes-seed';

const clock = new FakeClock();
const server = await startServer({ clock });
const client = new TestClient(server.url);
afterAll(() => server.close());
beforeEach(() => {
  server.steer.reset();
  client.token = server.steer.signIn(LOGIN.phone, 'a'.repeat(64)).token;
});

async function uploaded(fileName: string, bytes: Uint8Array | string): Promise<Resume> {
  const fileBase64 = Buffer.from(bytes).toString('base64');
  return client.ask('POST /resumes/upload', { fileName, fileBase64 });
}

async function onceRead({ id }: Resume): Promise<Resume> {
  await clock.advance(3000);
  return client.ask(`GET /resumes/${id}`);
}

test('a résumé becomes what it says, and nothing of it is lost', () => {
  const text = `个人简历
周 雨 桐
求职意向：护士 ｜ 5年工作经验 ｜ 电话：138 0013 8000 ｜ 邮箱：zhou@example.com
一、教育背景
2014.09-2018.06 川西医学院 护理学 本科
主修课程：内科护理学
【工作经历】
成都市第九人民医院 心内科护士 2020年5月至今
1. 负责12张床位的责任制护理
2. 2021年至2023年，带教实习护士8人
第 1 页 / 共 2 页
温江区人民医院 急诊科护士 2018年7月—2020年4月
项目经历 PROJECTS
压疮预防 2022/03 - 2022/09
发生率从1.2%降到0.3%
技能证书
护士执业证书、BLS（成人、儿童）
熟练使用心电监护仪、输液泵
自我评价
细致耐心，能适应倒班。`;
  expect(readResume(text)).toEqual({
    basic: { name: '周雨桐', phone: '138 0013 8000', email: 'zhou@example.com', workYears: '5 年' },
    education: [
      { school: '川西医学院', major: '护理学', degree: '本科', period: '2014.09-2018.06' },
    ],
    experience: [
      {
        company: '成都市第九人民医院',
        title: '心内科护士',
        period: '2020年5月至今',
        description: '1. 负责12张床位的责任制护理\n2. 2021年至2023年，带教实习护士8人',
      },
      {
        company: '温江区人民医院',
        title: '急诊科护士',
        period: '2018年7月—2020年4月',
        description: '',
      },
    ],
    projects: [
      {
        name: '压疮预防',
        role: '',
        period: '2022/03 - 2022/09',
        achievement: '发生率从1.2%降到0.3%',
      },
      { description: '求职意向：护士 5年工作经验\n细致耐心，能适应倒班。\n主修课程：内科护理学' },
    ],
    skills: ['护士执业证书', 'BLS（成人、儿童）', '熟练使用心电监护仪、输液泵'],
  });
});

test.each([
  ['beside the period', 'Northwind, Backend Engineer, Mar 2020 – Present\nBuilt a ledger'],
  ['above it', 'Northwind\nBackend Engineer 03/2020 - now\nBuilt a ledger'],
  ['below it', '2020.03 - 至今\nNorthwind | Backend Engineer\nBuilt a ledger'],
  ['above it, each in a line', 'Backend Engineer\nNorthwind\n2020.03 - 至今\nBuilt a ledger'],
  ['before it, in brackets', 'Backend Engineer, Northwind (2020/03 - 至今)\nBuilt a ledger'],
  ['on both sides of it', 'Northwind 2020-03 ~ 至今\nBackend Engineer\nBuilt a ledger'],
])('company and title may stand %s, for each job alike', (_, job) => {
  const { experience } = readResume(`WORK EXPERIENCE\n${job}\n${job}`);
  const read = {
    company: 'Northwind',
    title: 'Backend Engineer',
    period: expect.any(String),
    description: 'Built a ledger',
  };
  expect(experience).toEqual([read, read]);
});

test('a Word file is read with its tables, a scan as the sample, and one with a password never', async () => {
  const cells = ['工作经历', '2019.03-至今', '宏远机械', '出纳'].map(
    (text) => `<w:tc><w:p><w:t>${text}</w:t></w:p></w:tc>`,
  );
  const body = `<w:p><w:t>求职意向：会计</w:t></w:p><w:p><w:t>陈静</w:t></w:p><w:tr>${cells.join('')}</w:tr>`;
  const word = zipSync({ 'word/document.xml': strToU8(body) });
  expect(await onceRead(await uploaded('a.docx', word))).toMatchObject({
    parseStatus: 'COMPLETED',
    parsedData: { basic: { name: '陈静' }, experience: [{ company: '宏远机械', title: '出纳' }] },
  });
  const scan = await PDFDocument.create();
  scan.addPage();
  scan.addPage();
  const read = await onceRead(await uploaded('scan.pdf', await scan.save()));
  expect(read.parsedData).toEqual(CHINESE_RESUME);

  const locked = await onceRead(await uploaded('locked.pdf', '%PDF /Encrypt'));
  expect(locked.parseStatus).toBe('FAILED');
  await client.ask(`POST /resumes/${locked.id}/reparse`);
  expect((await onceRead(locked)).parseStatus).toBe('FAILED');
});

test('what somebody has corrected outlives another reading', async () => {
  const resume = await onceRead(await uploaded('a.pdf', '%PDF'));
  const parsedData = { basic: { name: '林知秋' } };
  await client.ask(`PUT /resumes/${resume.id}/parsed`, { parsedData });
  await client.ask(`POST /resumes/${resume.id}/reparse`);
  expect(await onceRead(resume)).toMatchObject({ parseStatus: 'COMPLETED', parsedData });
});
