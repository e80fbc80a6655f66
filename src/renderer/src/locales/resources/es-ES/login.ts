/*
 * Spanish texts for signing in with a WeChat QR code: the steps, the states of the code and the
 * failures of the code, the connection and the login SDK.
 */
import type { Resources } from '../shape';

/**
 * The third step speaks of the code "de arriba", so it fits only where the code is shown above the
 * steps. The quotation marks within the texts are plain characters; angle brackets would fail the
 * test for plain text.
 */
export const login: Resources['login'] = {
  title: 'Iniciar sesión con WeChat',
  subtitle: 'Escaneá el código QR con WeChat para iniciar sesión de forma segura',
  loadingQr: 'Cargando código QR…',
  retry: 'Reintentar',
  refreshQr: 'Refrescar código QR',
  back: 'Volver',
  instructionsTitle: 'Cómo iniciar sesión',
  step1: 'Abrí WeChat y tocá "+" arriba a la derecha',
  step2: 'Elegí "Escanear"',
  step3: 'Escaneá el código QR de arriba para terminar de iniciar sesión',
  qrLoadFailed: 'No se pudo cargar el código QR. Refrescalo e intentá de nuevo',
  wsDisconnected: 'Se cortó la conexión WebSocket. Recargá la página e intentá de nuevo',
  wsConnectFailed: 'Falló la conexión WebSocket. Revisá que el servidor esté funcionando',
  loginFailed: 'No se pudo iniciar sesión. Recargá la página e intentá de nuevo',
  generateQrFailed: 'No se pudo generar el código QR',
  initQrFailed: 'No se pudo iniciar el código QR',
  sdkLoadTimeout: 'El SDK de inicio de sesión de WeChat tardó demasiado en cargar',
  sdkLoadFailed: 'No se pudo cargar el SDK de inicio de sesión de WeChat. Revisá la red o la configuración de CSP',
  sdkNotLoaded: 'El SDK de inicio de sesión de WeChat no está cargado',
  containerNotFound: 'No se encontró el contenedor del código QR',
};
