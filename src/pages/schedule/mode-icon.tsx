import { EnvironmentOutlined, PhoneOutlined, VideoCameraOutlined } from '@ant-design/icons';
import type { ScheduleMode } from '#shared/schedule/round';

const ICONS = { VIDEO: VideoCameraOutlined, PHONE: PhoneOutlined, ONSITE: EnvironmentOutlined };

export function ModeIcon({ mode }: { mode: ScheduleMode | null }) {
  const Icon = ICONS[mode ?? 'VIDEO'];
  return <Icon aria-hidden />;
}
