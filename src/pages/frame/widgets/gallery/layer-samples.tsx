/*
 * Opens a question, a long form and a drawer over the page, each from its own button. One state
 * value names the layer that is open, so two can't be open together, and cancelling, confirming or
 * closing sets it back to undefined. The dialog and the drawer get the same form and the same
 * footer buttons.
 */
import { Button, Input } from 'antd';
import { useState } from 'react';
import { FootBar } from '../bars';
import { ConfirmDialog, Dialog } from '../dialog';
import { Drawer } from '../drawer';
import { Field, Fields } from '../field';
import { Section } from '../page';
import { Line } from './sample';

/**
 * The key is the label itself, so `tab` below holds the text of a tab and has to start as one of
 * these three.
 */
const TABS = ['写反馈', '我的反馈', '联系我们'].map((label) => ({ key: label, label }));

/**
 * One element used in two places: React mounts it separately in each, so text typed in the dialog
 * doesn't turn up in the drawer.
 */
const longForm = (
  <Fields>
    {['遇到了什么问题', '当时在做什么', '希望怎样', '还想说的'].map((label) => (
      <Field key={label} label={label}>
        <Input.TextArea rows={5} />
      </Field>
    ))}
  </Fields>
);

export function LayerSamples() {
  const [open, setOpen] = useState<'question' | 'form' | 'drawer'>();
  // Kept here and not reset by `close`, so the drawer opens again at the tab where it was left.
  const [tab, setTab] = useState('写反馈');
  const close = (): void => setOpen(undefined);
  const buttons = (
    <>
      <Button onClick={close}>取消</Button>
      <Button type="primary" onClick={close}>
        提交
      </Button>
    </>
  );
  return (
    <>
      <Section title="对话框与抽屉">
        <Line>
          <Button onClick={() => setOpen('question')}>问题</Button>
          <Button onClick={() => setOpen('form')}>表单</Button>
          <Button onClick={() => setOpen('drawer')}>抽屉</Button>
        </Line>
        <FootBar variant="next">
          <Button type="primary">开始练习</Button>5 题 · 约 15 分钟
        </FootBar>
      </Section>
      <ConfirmDialog
        open={open === 'question'}
        title="删除这场面试记录？"
        confirmLabel="删除"
        danger
        onConfirm={close}
        onCancel={close}
      >
        问答记录和复盘会一起删除，不可恢复。
      </ConfirmDialog>
      <Dialog
        open={open === 'form'}
        onClose={close}
        title="这一轮怎么样？"
        subtitle="远山科技 · 前端工程师 · 二面"
        footNote="之后还能改"
        footer={buttons}
      >
        {longForm}
      </Dialog>
      <Drawer
        open={open === 'drawer'}
        onClose={close}
        title="意见反馈"
        subtitle="每一条都会有人看。"
        tabs={{ items: TABS, current: tab, onChange: setTab }}
        footer={buttons}
      >
        {longForm}
      </Drawer>
    </>
  );
}
