/*
 * Spanish texts for the profile page, its two tabs and signing out.
 */
import type { Resources } from '../shape';

/**
 * "Verificada" and "Vinculada" are feminine to agree with "cuenta" and "sesión de WeChat" would
 * not fit them. `tabInfo` and `infoTitle` share their words but are separate keys.
 */
export const profile: Resources['profile'] = {
  title: 'Perfil',
  tapToChangeAvatar: 'Tocá para cambiar el avatar',
  wechatSynced: 'WeChat · Cuenta sincronizada',
  standardAccount: 'Cuenta estándar',
  verified: 'Verificada',
  materialsUnit: 'materiales',
  logout: 'Cerrar sesión',
  logoutConfirmTitle: '¿Cerrar sesión?',
  tabInfo: 'Datos básicos',
  tabSecurity: 'Seguridad',
  infoTitle: 'Datos básicos',
  infoDescription: 'Los datos de tu cuenta',
  username: 'Nombre de usuario',
  registeredAt: 'Fecha de registro',
  securityTitle: 'Seguridad',
  securityDescription: 'Administrá la seguridad de la cuenta y las formas de iniciar sesión',
  wechatLogin: 'Inicio de sesión con WeChat',
  wechatBoundDesc: 'Verificada con WeChat y vinculada a esta sesión',
  bound: 'Vinculada',
};
