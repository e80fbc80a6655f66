/*
 * Spanish texts for the window's buttons, the account menu and the question asked on closing.
 */
import type { Resources } from '../shape';

/**
 * The question in `closeConfirmDesc` offers two ways out, with the same words as `minimizeToTray`
 * and `exitApp`: whoever rewords one should look at the others.
 */
export const titleBar: Resources['titleBar'] = {
  settings: 'Ajustes',
  minimize: 'Minimizar',
  minimizeToTrayAction: 'Minimizar a la bandeja',
  maximize: 'Maximizar',
  restore: 'Restaurar',
  close: 'Cerrar',
  closeConfirmTitle: 'Cerrar aplicación',
  closeConfirmDesc: '¿Minimizar a la bandeja o salir por completo?',
  drawingUnsaved: 'El dibujo del estudio de luces no está guardado: si salís, se pierde.',
  workUnsaved: '«{{name}}» está abierto con cambios sin guardar: si salís, se pierden.',
  firmwareUnfinished:
    'Un teclado está recibiendo firmware nuevo: al salir, no funciona hasta que se complete la actualización.',
  minimizeToTray: 'Minimizar a la bandeja',
  exitApp: 'Salir',
  accountMenu: 'Menú de la cuenta',
};
