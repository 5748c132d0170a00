/*
 * Shows what the application says of itself: banners and notes, buttons in their various states,
 * what stands in for a list that is loading, failed or empty, and the brand's drawings. Nearly all
 * of it is fixed and does nothing when pressed. The one exception is the save button, which brings
 * up a real message and so ties these samples to the antd `App` around them.
 */
import { InfoCircleOutlined } from '@ant-design/icons';
import { App, Button } from 'antd';
import { ActionBlockers } from '../action-blockers';
import { AigcBadge } from '../aigc-badge';
import { Banner, Strip } from '../banner';
import { Card } from '../card';
import { EmptyView } from '../empty-view';
import { FieldRow } from '../field';
import { KoiMascot } from '../koi-mascot';
import { ListBones } from '../list';
import { LoadErrorCard } from '../load-error-card';
import { LogoMark } from '../logo-mark';
import { AigcNote, Note } from '../note';
import { Section } from '../page';
import { PageLoadingView } from '../page-loading-view';
import { Line, nothing } from './sample';

/**
 * Called as a function and not used as a component; each call makes a new button, without a
 * handler.
 */
const small = (label: string) => <Button size="small">{label}</Button>;

/**
 * The loading bones and the empty card stand side by side, and the error card is shown both in
 * full and compact. The logo sizes serve as keys too, so a size may be listed only once. Of the
 * two fish, the one with a label is an image to screen readers, and the other is hidden from them.
 */
export function NoticeSamples() {
  // Comes from the context of antd's `App`, so this component has to be rendered somewhere below
  // one. The message then takes the theme and locale set around it, which the static `message` of
  // antd would not.
  const { message } = App.useApp();
  return (
    <>
      <Section title="提示">
        <Banner title="有一场面试将在 15 分钟后开始" action={small('去准备')} onClose={nothing} />
        <Banner tone="warning" title="麦克风没有声音" action={small('打开系统设置')}>
          面试官听得到你，但这里记不下你说的话。
        </Banner>
        <Banner tone="error" title="复盘没生成成功" action={small('重新生成')}>
          请检查网络后再试，问答都已保存。
        </Banner>
        <Banner tone="success" title="复盘已生成" onClose={nothing} />
        <Strip
          title="新版 4.9.0 已下载完成，重启即可体验"
          action={small('立即重启安装')}
          onClose={nothing}
        />
        <ActionBlockers
          items={[
            {
              key: 'resume',
              text: '还没有选简历',
              actions: [{ label: '去上传', onClick: nothing }],
            },
          ]}
        />
        <Note icon={<InfoCircleOutlined />}>资料只在你选中它的面试里使用。</Note>
        <AigcNote />
        <Line>
          <AigcBadge kind="voice" />
          <AigcBadge kind="interviewer" />
          <AigcBadge kind="score" compact />
        </Line>
      </Section>
      <Section title="按钮">
        <Line>
          <Button type="primary">开始面试</Button>
          <Button onClick={() => message.success('已保存')}>保存</Button>
          <Button type="text">取消</Button>
          <Button type="link">查看全部</Button>
          <Button danger>删除</Button>
          <Button type="primary" danger>
            确认删除
          </Button>
          <Button type="primary" loading>
            正在保存
          </Button>
          <Button type="primary" disabled>
            开始面试
          </Button>
          {small('重试')}
        </Line>
      </Section>
      <Section title="读取中、没读到、还没有">
        <FieldRow>
          <div>
            <ListBones label="正在加载…" />
          </div>
          <Card variant="dashed" flush>
            <EmptyView title="还没有面试记录" text="第一场面试结束后，这里会有它的复盘。">
              <Button>先练一场</Button>
            </EmptyView>
          </Card>
        </FieldRow>
        <LoadErrorCard title="面试记录没加载成功" onRetry={nothing} />
        <LoadErrorCard title="面试记录没加载成功" onRetry={nothing} compact />
      </Section>
      <Section title="品牌">
        <Line>
          {[16, 24, 36, 56, 160].map((size) => (
            <LogoMark key={size} size={size} />
          ))}
          <KoiMascot state="acheng" motion="leap" label="阿澄" />
          <KoiMascot state="xianyu" />
          <PageLoadingView />
        </Line>
      </Section>
    </>
  );
}
