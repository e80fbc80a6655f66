/*
 * Chinese texts for the profile page, its tabs and signing out.
 */
import type { Resources } from '../shape';

/**
 * `materialsUnit` begins with the measure word 个, which needs a number before it.
 */
export const profile: Resources['profile'] = {
  title: '个人中心',
  tapToChangeAvatar: '点击更换头像',
  wechatSynced: '微信 · 账号已同步',
  standardAccount: '普通账号',
  verified: '已认证',
  materialsUnit: '个素材',
  logout: '退出登录',
  logoutConfirmTitle: '退出登录？',
  tabInfo: '基本信息',
  tabSecurity: '安全',
  infoTitle: '基本信息',
  infoDescription: '你的账号信息',
  username: '用户名',
  registeredAt: '注册时间',
  securityTitle: '安全',
  securityDescription: '管理账号安全和登录方式',
  wechatLogin: '微信登录',
  wechatBoundDesc: '已通过微信验证，并与当前会话绑定',
  bound: '已绑定',
};
