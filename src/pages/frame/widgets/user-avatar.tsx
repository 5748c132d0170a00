import { Avatar } from 'antd';
import type { UserProfile } from '#shared/api/session';

interface UserAvatarProps {
  /** None while nobody is signed in. */
  user: Pick<UserProfile, 'avatarUrl' | 'nickname'> | undefined;
  size: number;
}

/** A person's picture, or where there is none the first character of their name. */
export function UserAvatar({ user, size }: UserAvatarProps) {
  const [initial] = user?.nickname ?? '';
  return (
    <Avatar src={user?.avatarUrl} size={size} style={{ flex: 'none' }} alt="" aria-hidden>
      {initial}
    </Avatar>
  );
}
