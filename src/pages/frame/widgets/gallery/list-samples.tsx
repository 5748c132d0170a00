/*
 * Shows what a page with a list is made of: a header, one row on a card of its own, tabs, filters,
 * the rows themselves and a pagination. The filters and the rows each keep their own state and
 * don't know of each other, so choosing a filter leaves the rows as they are. Handlers that a
 * widget needs, but that have nothing to do here, are `nothing`; the point of passing one is how
 * the widget then looks, such as a row that becomes a button with an arrow.
 */
import {
  BookOutlined,
  DeleteOutlined,
  EditOutlined,
  FileTextOutlined,
  SearchOutlined,
} from '@ant-design/icons';
import { Button, Checkbox, Input, Pagination, Select, Tabs } from 'antd';
import { useState } from 'react';
import { SelectionBar } from '../bars';
import { Card } from '../card';
import { Chips } from '../chips';
import { List, ListRow, RowMark } from '../list';
import { MoreMenu } from '../more-menu';
import { PageHeader } from '../page';
import { Score } from '../score';
import { StatusDot } from '../status-dot';
import { Switcher } from '../switcher';
import { Tag } from '../tag';
import { choices, Line, nothing } from './sample';

/**
 * `as const` keeps the type of the divider at the literal 'divider'; in a constant declared apart
 * from its use it would widen to string, which a menu item's type doesn't accept.
 */
const MENU = [
  { key: 'rename', label: '重命名', icon: <EditOutlined /> },
  { type: 'divider' as const },
  { key: 'delete', label: '删除', icon: <DeleteOutlined />, danger: true },
];

/**
 * The mark of the first row is larger than the usual 36: at 44 its one character is drawn at
 * round(44 × 0.42) = 18 pixels. That row has no `onOpen`, so only its two buttons can be pressed.
 */
export function ListSamples() {
  return (
    <>
      <PageHeader
        back={{ label: '首页', onClick: nothing }}
        title="面试记录"
        status="共 12 场，最近一场在昨天"
        actions={
          <>
            <Button type="text">回收站</Button>
            <Button>导出</Button>
          </>
        }
      />
      <Card variant="next" flush>
        <List>
          <ListRow
            lead={<RowMark name="远山科技" size={44} />}
            title="远山科技 · 前端工程师"
            detail="今天 15:30，二面，还有 42 分钟"
            style={{ minHeight: 88 }}
          >
            <Button type="text">修改配置</Button>
            <Button type="primary">开始面试</Button>
          </ListRow>
        </List>
      </Card>
      <Tabs
        items={['全部面试', '已标记', '回收站'].map((label) => ({ key: label, label }))}
        tabBarStyle={{ margin: 0 }}
      />
      <Filters />
      <Rows />
      <Pagination total={50} align="end" />
    </>
  );
}

/**
 * The chips and the switcher are controlled and need the state here to move at all. The search
 * field and the select keep their own; the select's default has to be one of the labels given to
 * `choices`, since there the value is the label.
 */
function Filters() {
  // Has to be the `value` of one of the chips, not its label; the same goes for `view` and the
  // switcher.
  const [filter, setFilter] = useState('all');
  const [view, setView] = useState('board');
  return (
    <Line>
      <Input
        prefix={<SearchOutlined aria-hidden />}
        placeholder="搜索公司或岗位"
        style={{ width: 220 }}
      />
      <Select
        aria-label="轮次"
        options={choices('全部轮次', '一面', '二面')}
        defaultValue="全部轮次"
        style={{ width: 132 }}
      />
      <Chips
        aria-label="筛选"
        value={filter}
        onChange={setFilter}
        options={[
          { value: 'all', label: '全部', count: 12 },
          { value: 'reviewed', label: '已复盘', count: 9 },
          { value: 'waiting', label: '待复盘', count: 3 },
        ]}
      />
      <Switcher
        aria-label="视图"
        value={view}
        onChange={setView}
        options={[
          { value: 'board', label: '看板' },
          { value: 'schedule', label: '面试日程', count: '本周 2' },
        ]}
      />
    </Line>
  );
}

/**
 * Only the first row can be ticked. The third is `chosen` for good, so the look of a chosen row is
 * there without a click, but it isn't counted in the selection bar.
 */
function Rows() {
  // One flag drives the checkbox, the colour of the row and the bar above the list, so the three
  // can't disagree.
  const [chosen, setChosen] = useState(false);
  return (
    <>
      {chosen && (
        <SelectionBar summary="已选 1 条">
          <Button danger>批量删除</Button>
        </SelectionBar>
      )}
      <List>
        <ListRow
          lead={
            <>
              <Checkbox aria-label="选择" checked={chosen} onChange={() => setChosen(!chosen)} />
              <RowMark name="远山科技" />
            </>
          }
          title="远山科技"
          detail="前端工程师 · 18 个问题"
          chosen={chosen}
          onOpen={nothing}
        >
          <Tag>二面</Tag>
          <Tag tone="info">已复盘</Tag>
          昨天 15:30
          <Score value={8.6} outOf={10} tag />
        </ListRow>
        <ListRow
          lead={<RowMark name="青禾数据" />}
          title="青禾数据"
          detail="数据分析师 · 11 个问题"
          onOpen={nothing}
        >
          <Tag tone="success" outlined>
            匹配 高
          </Tag>
          <Tag tone="warning">待复盘</Tag>
          12月21日
          <Score value={72} unit="分" />
          <MoreMenu label="更多操作" items={MENU} />
        </ListRow>
        <ListRow
          lead={<RowMark icon={<FileTextOutlined />} />}
          title="林予安_前端_2026.pdf"
          detail="1.2 MB · 刚刚上传"
          chosen
        >
          <StatusDot tone="info" variant="busy">
            正在解析
          </StatusDot>
        </ListRow>
        <ListRow
          lead={<RowMark icon={<BookOutlined />} tone="neutral" />}
          title="项目复盘笔记"
          detail="知识库 · 24 篇"
          onOpen={nothing}
        >
          <StatusDot tone="success">可用</StatusDot>
          <StatusDot tone="neutral" variant="ring">
            已停用
          </StatusDot>
          <StatusDot tone="error">1 篇没读成功</StatusDot>
          <Score value={41} tag />
        </ListRow>
      </List>
    </>
  );
}
