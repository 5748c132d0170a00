/*
 * Lays out form controls, figures and setting rows with fixed sample content, so that their states
 * can be compared at a glance. FormSamples places the form beside Figures, while SettingSamples is
 * a section of its own. Four of the form's controls are controlled: their value comes from local
 * state and their onChange is its setter. The others start from a default and keep track of
 * themselves. Nothing is saved, so unmounting drops every change.
 */
import { Button, Checkbox, Input, Radio, Select, Slider, Switch } from 'antd';
import { useState } from 'react';
import { AigcBadge } from '../aigc-badge';
import { Card } from '../card';
import { Chip, Chips, ChipToggles } from '../chips';
import { DateField } from '../date-field';
import { Field, FieldRow, Fields } from '../field';
import { KeyCaps } from '../key-caps';
import { List } from '../list';
import { LevelMeter, ProgressBar } from '../meters';
import { OptionRows } from '../option-rows';
import { Columns, Section } from '../page';
import { ScoreRing } from '../score';
import { Segments } from '../segments';
import { SettingRow } from '../setting-row';
import { Tag } from '../tag';
import { choices, Line } from './sample';

/**
 * The state below holds the value, such as steady; label and description are only for display.
 */
const TONES = [
  { value: 'casual', label: '自然口语', description: '像跟同事聊天，轻松自然' },
  { value: 'steady', label: '专业稳重', description: '条理清晰，用词精准，沉稳自信' },
];

export function FormSamples() {
  // Written the way DateField formats its dateTime kind, YYYY-MM-DD HH:mm. The setter runs on
  // every key, and text that can't be read arrives trimmed but otherwise as typed, so this may
  // hold half a date for a while.
  const [startsAt, setStartsAt] = useState('2026-10-22 14:30');
  const [kind, setKind] = useState('项目深挖');
  const [tone, setTone] = useState('steady');
  // A list, since several reminders can be on at once, whereas kind and tone hold one value each.
  const [reminders, setReminders] = useState(['提前 1 天']);
  // The second field shows the error state: Field marks its input invalid and ties the message to
  // it. Shares of [2, 1] become minmax(0, 2fr) minmax(0, 1fr), which makes the date twice as wide
  // as the time zone.
  return (
    <Columns aside={<Figures />}>
      <Card title="面试信息" extra={<AigcBadge />}>
        <Fields>
          <FieldRow>
            <Field label="公司" recognized>
              <Input defaultValue="远山科技" />
            </Field>
            <Field label="岗位" required error="先填岗位，参考回答才对得上">
              <Input placeholder="例如 前端工程师" />
            </Field>
          </FieldRow>
          <FieldRow>
            <Field label="面试轮次">
              <Select options={choices('一面', '二面')} defaultValue="二面" />
            </Field>
            <Field label="回答长度" hint="短一点更容易照着说">
              <Segments block options={['简短', '适中', '详细']} defaultValue="适中" />
            </Field>
          </FieldRow>
          <FieldRow shares={[2, 1]}>
            <Field label="日期和时间">
              <DateField kind="dateTime" value={startsAt} onChange={setStartsAt} />
            </Field>
            <Field label="时区">
              <Input defaultValue="北京时间" disabled />
            </Field>
          </FieldRow>
          <Field label="岗位描述" optional extra="32 / 2000">
            <Input.TextArea
              rows={3}
              defaultValue="负责核心交易链路的前端架构，熟悉性能优化与工程化，有中后台经验优先。"
            />
          </Field>
          <Field label="练习类型">
            <Chips
              pills
              options={choices('综合', '项目深挖', 'HR 面')}
              value={kind}
              onChange={setKind}
            />
          </Field>
          <Field label="回答口吻">
            <OptionRows options={TONES} value={tone} onChange={setTone} />
          </Field>
          <Field label="提醒">
            <ChipToggles
              options={choices('提前 1 天', '提前 1 小时')}
              value={reminders}
              onChange={setReminders}
            >
              <Chip>+ 添加</Chip>
            </ChipToggles>
          </Field>
          <Line>
            <Radio.Group defaultValue="中文" options={choices('中文', '英文')} />
            <Checkbox defaultChecked>记住这次的选择</Checkbox>
          </Line>
        </Fields>
      </Card>
    </Columns>
  );
}

/**
 * Bars and meters take a fraction of one, so 0.34 is about a third. ScoreRing takes the score
 * itself, with its scale in outOf, as in 7.8 out of 10.
 */
function Figures() {
  return (
    <>
      <Card title="准备进度" extra={<Tag tone="success">快好了</Tag>}>
        <Fields>
          <ProgressBar label="上手清单" fraction={0.6} />
          <ProgressBar label="正在上传" fraction={0.34} tone="warning" />
          <LevelMeter label="麦克风" fraction={0.45} />
          <LevelMeter label="扬声器" fraction={0.95} />
        </Fields>
      </Card>
      <Card title="得分">
        <Line>
          <ScoreRing value={86} size={120} caption="综合 / 100" />
          <ScoreRing value={7.8} outOf={10} />
          <ScoreRing value={41} />
        </Line>
      </Card>
      <Card title="快捷键">
        <Line>
          <KeyCaps accelerator="Control+Alt+M" mac large />
          <KeyCaps accelerator="Control+Alt+Shift+P" mac={false} />
        </Line>
      </Card>
    </>
  );
}

/**
 * No Field surrounds these controls, so the switch and the slider carry their own accessible
 * names. Each repeats its row's title, and the two texts have to be changed together.
 */
export function SettingSamples() {
  return (
    <Section title="外观" note="改动立刻生效">
      <List>
        <SettingRow title="跟随系统主题" detail="白天浅色，夜里深色">
          <Switch defaultChecked aria-label="跟随系统主题" />
        </SettingRow>
        <SettingRow title="字号">
          <Slider ariaLabelForHandle="字号" defaultValue={40} style={{ width: 200 }} />
        </SettingRow>
        <SettingRow title="标记问题" detail="面试中随时按下">
          <KeyCaps accelerator="Control+Alt+M" mac />
          <Button size="small">修改</Button>
        </SettingRow>
      </List>
    </Section>
  );
}
