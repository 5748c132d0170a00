import {
  Alert,
  App,
  Button,
  Checkbox,
  Input,
  Menu,
  Modal,
  Pagination,
  Radio,
  Segmented,
  Select,
  Slider,
  Switch,
  Table,
  Tabs,
  Tag,
} from 'antd';
import type { ReactNode } from 'react';
import { createRoot } from 'react-dom/client';
import { MemoryRouter } from 'react-router-dom';
import { FloatingAppHost } from '../../root/floating-app-host';
import '../../theme/page.css';
import { FakeCore } from '../../testing/fake-core';
import { AppThemeProvider } from '../../theme/app-theme-provider';
import { ActionBlockers } from '../action-blockers';
import { AigcBadge } from '../aigc-badge';
import { EmptyView } from '../empty-view';
import { KoiMascot } from '../koi-mascot';
import { LoadErrorCard } from '../load-error-card';
import { LogoMark } from '../logo-mark';
import { NotFoundPage } from '../not-found-page';
import { PageLoadingView } from '../page-loading-view';

/**
 * All shared widgets on one page, to look at while one works on them. The development server shows
 * it at `/frame/widgets/gallery/`, and with `?floating` as the floating window draws them; the
 * application doesn't contain it.
 */

const query = new URLSearchParams(location.search);

const options = ['前端工程师', '产品经理', '数据分析师'].map((label) => ({ label, value: label }));
const nothing = (): void => {};

function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section style={{ marginBottom: 28 }}>
      <h2 style={{ fontSize: 13, color: 'var(--qv-subtle)', margin: '0 0 10px' }}>{title}</h2>
      <div style={{ display: 'flex', flexWrap: 'wrap', gap: 16, alignItems: 'center' }}>
        {children}
      </div>
    </section>
  );
}

function Gallery() {
  return (
    <div
      className="qv-app-shell"
      data-sky={query.get('sky') ?? 'band'}
      style={{ minHeight: '100%' }}
    >
      <main style={{ maxWidth: 1040, margin: '0 auto', padding: '56px 32px' }}>
        <h1 style={{ color: 'var(--qv-text-strong)', margin: 0 }}>下午好，小林</h1>
        <p style={{ color: 'var(--qv-muted)', margin: '4px 0 32px' }}>
          Quorvel 栖答 的共用组件，今天有 2 场面试
        </p>
        <Section title="Brand">
          <LogoMark size={16} />
          <LogoMark />
          <LogoMark size={56} />
          <KoiMascot state="acheng" motion="swim" label="阿澄" />
          <KoiMascot state="acheng" motion="leap" size={72} />
          <KoiMascot state="xianyu" />
        </Section>
        <Section title="Buttons">
          <Button type="primary">开始面试</Button>
          <Button>返回首页</Button>
          <Button type="primary" danger>
            结束面试
          </Button>
          <Button danger>删除</Button>
          <Button type="link">去设置</Button>
          <Button type="text">取消</Button>
          <Button type="primary" disabled>
            开始面试
          </Button>
          <Button type="primary" loading>
            登录
          </Button>
        </Section>
        <Section title="Why a button waits">
          <ActionBlockers
            items={[
              {
                key: 'resume',
                text: '还没有选简历',
                actions: [{ label: '去上传', onClick: nothing }],
              },
              { key: 'position', text: '还没有填面试岗位' },
            ]}
          />
        </Section>
        <Section title="Made by a machine">
          <AigcBadge />
          <AigcBadge kind="voice" />
          <AigcBadge kind="interviewer" />
          <AigcBadge kind="score" compact />
        </Section>
        <Section title="Fields">
          <Input placeholder="手机号" style={{ width: 220 }} />
          <Input.Password placeholder="密码" style={{ width: 220 }} />
          <Input
            aria-label="手机号"
            defaultValue="13800000000"
            status="error"
            style={{ width: 160 }}
          />
          <Select
            aria-label="岗位"
            options={options}
            defaultValue="产品经理"
            style={{ width: 180 }}
          />
          <Input aria-label="不能改" defaultValue="不能改" disabled style={{ width: 120 }} />
        </Section>
        <Section title="Choices">
          <Checkbox defaultChecked>我已阅读并同意</Checkbox>
          <Radio.Group defaultValue="产品经理" options={options} />
          <Radio.Group
            defaultValue="产品经理"
            options={options}
            optionType="button"
            buttonStyle="solid"
          />
          <Switch defaultChecked aria-label="开" />
          <Switch aria-label="关" />
          <Slider ariaLabelForHandle="字号" defaultValue={40} style={{ width: 160 }} />
          <Segmented options={['日', '周', '月']} />
        </Section>
        <Section title="Navigation">
          <Tabs
            items={['外观', '快捷键', '截图'].map((label) => ({ key: label, label }))}
            style={{ width: 260 }}
          />
          <Menu
            defaultSelectedKeys={['home']}
            items={[
              { key: 'home', label: '首页' },
              { key: 'resume', label: '简历' },
            ]}
            style={{ width: 180 }}
          />
          <Pagination total={50} />
          <Tag>二面</Tag>
          <Tag color="success">通过</Tag>
        </Section>
        <Section title="Notices">
          <Alert type="info" showIcon title="有一场面试将在 15 分钟后开始" />
          <Alert type="warning" showIcon title="麦克风没有声音" />
          <Alert type="error" showIcon title="网络异常，请检查网络后重试" />
          <Alert type="success" showIcon title="已保存" />
        </Section>
        <Section title="Table">
          <Table
            style={{ width: '100%' }}
            pagination={false}
            rowKey="name"
            columns={[
              { title: '公司', dataIndex: 'name' },
              { title: '岗位', dataIndex: 'job' },
            ]}
            dataSource={[
              { name: '远山科技', job: '前端工程师' },
              { name: '青禾数据', job: '数据分析师' },
            ]}
          />
        </Section>
        <Section title="Loading, failed, empty">
          <PageLoadingView />
          <LoadErrorCard title="面试记录没加载成功" onRetry={nothing} />
          <LoadErrorCard title="面试记录没加载成功" onRetry={nothing} compact />
          <EmptyView title="还没有面试记录" text="第一场面试结束后，这里会有它的复盘。">
            <Button type="primary">开始第一场</Button>
          </EmptyView>
          <NotFoundPage />
        </Section>
        <Section title="Dialog">
          <Modal
            open={query.has('dialog')}
            title="结束这场面试？"
            okText="结束"
            cancelText="继续面试"
          >
            结束后会生成复盘。
          </Modal>
        </Section>
      </main>
    </div>
  );
}

const Theme = query.has('floating') ? FloatingAppHost : AppThemeProvider;

new FakeCore();
createRoot(document.getElementById('root') as HTMLElement).render(
  <MemoryRouter>
    <Theme>
      <App component={false}>
        <Gallery />
      </App>
    </Theme>
  </MemoryRouter>,
);
