import type { ServiceData } from './records';

/** What the service holds before anybody gave it something. */
export const seed = (): ServiceData => ({
  lastId: 1000,
  users: [{ id: '42', name: '北窗', avatar: '', avatarByUser: '', createTime: Date.parse('2024-03-05T09:00:00+08:00') }],
  sessions: {},
  materials: [],
  network: [],
  feedback: [],
});
