import { type Account, accountId } from './people/accounts';

/** Who is there from the start; `npm start` prints this login. */
export const LOGIN = { phone: '19900001234', password: 'xianyu-2026' };

/** The code of every text message, since none is really sent. */
export const SMS_CODE = '246810';

export const SEED_ACCOUNT: Account = {
  profile: {
    id: accountId(LOGIN.phone),
    phone: LOGIN.phone,
    nickname: '林知夏',
    avatarUrl: null,
    wechatBound: false,
    alipayBound: false,
    douyinBound: false,
    createdAt: '2026-02-27T12:06:41.318Z',
  },
  password: LOGIN.password,
};
