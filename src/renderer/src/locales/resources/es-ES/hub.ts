/*
 * Spanish texts for the start page: the tools for lighting, the connected devices and the ways of
 * connecting them. The user is addressed as "vos" ("Explorá", "Conectá"), as in the other Spanish
 * sections.
 */
import type { Resources } from '../shape';

/**
 * `{{label}}` has to keep its name, since the value is found by it: "K1" gives "Abrir los
 * controles de K1". "Editor" equals the English word and passes the test of translations only
 * because SAME_IN_SPANISH lists it.
 */
export const hub: Resources['hub'] = {
  myDevices: 'Mis dispositivos',
  lightSyncPreview: 'Vista previa',
  materialLibrary: 'Biblioteca',
  materialLibraryDesc:
    'Explorá materiales de iluminación oficiales y locales, marcá tus favoritos y miralos en vista previa.',
  editor: 'Editor',
  editorDesc: 'Creá tu propia iluminación desde un lienzo en blanco, con colores y tiempos por tecla.',
  preview: 'Vista previa',
  previewDesc: 'Transmití materiales en tiempo real a los dispositivos conectados.',
  musicReactive: 'Ritmo musical',
  musicReactiveDesc: 'Hacé que la iluminación siga el audio del sistema, con distintos estilos de espectro.',
  noDevice: 'Ningún dispositivo conectado',
  noDeviceDesc: 'Conectá tu teclado para configurar la iluminación y las teclas.',
  connectDevice: 'Conectar teclado',
  noAuthorizedDevices: 'No hay dispositivos autorizados',
  noAuthorizedDevicesDesc: 'Conectá un teclado para abrir su panel de iluminación, teclas y rendimiento.',
  deviceSwitchFailed: 'No se pudo conectar el dispositivo',
  connectionWiredUsbC: 'Cable USB-C',
  connectionWiredUsb: 'Cable USB',
  connectionWireless24g: 'Inalámbrico 2.4G',
  enterDeviceAria: 'Abrir los controles de {{label}}',
  unlockStylePreview: 'Desbloquear la vista previa del estilo del dispositivo',
  previewAndLockStyle: 'Ver y fijar el estilo del dispositivo',
  clickToUnlockColor: 'Hacé clic para desbloquear el cambio de color',
  clickToLockStyle: 'Hacé clic para fijar este estilo',
};
