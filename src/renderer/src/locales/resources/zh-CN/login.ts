/*
 * Chinese texts for signing in with a WeChat QR code, its steps and its failures.
 */
import type { Resources } from '../shape';

/**
 * As in Spanish, the third step points to the code above it (上方), so the two belong in that order
 * on the page.
 */
export const login: Resources['login'] = {
  title: '微信登录',
  subtitle: '使用微信扫描二维码，安全登录',
  loadingQr: '二维码加载中…',
  retry: '重试',
  refreshQr: '刷新二维码',
  back: '返回',
  instructionsTitle: '登录方法',
  step1: '打开微信，点击右上角的"+"',
  step2: '选择"扫一扫"',
  step3: '扫描上方二维码，完成登录',
  qrLoadFailed: '二维码加载失败，请刷新后重试',
  wsDisconnected: 'WebSocket 已断开，请刷新页面后重试',
  wsConnectFailed: 'WebSocket 连接失败，请检查后端服务是否正在运行',
  loginFailed: '登录失败，请刷新页面后重试',
  generateQrFailed: '二维码生成失败',
  initQrFailed: '二维码初始化失败',
  sdkLoadTimeout: '微信登录 SDK 加载超时',
  sdkLoadFailed: '微信登录 SDK 加载失败，请检查网络或 CSP 设置',
  sdkNotLoaded: '微信登录 SDK 未加载',
  containerNotFound: '未找到二维码容器',
};
