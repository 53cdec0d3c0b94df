import type { RawFailureTexts } from '../en/rawFailure.ts';

export const rawFailure: RawFailureTexts = {
  title: '无法打开 RAW',
  unsupported: '当前的 Nikon SDK 无法打开此 RAW，因此没有导出为 JPEG/HEIF，也没有添加到照片 App。',
  guidance:
    '用相同的设置重试也无法打开。请查看 Kivoma 是否有包含兼容 SDK 的更新，也可以改用相机直出的 JPEG，或用支持此相机的软件转换后的图像。能看到缩略图，并不代表支持 RAW 显影。',
  failed: '导出失败',
  close: '关闭',
  help: 'Nikon SDK 支持信息',
  retry: '重试',
  selected: '失败的文件仍处于选中状态。请检查原因和导出设置。',
  hlgIncompatible: 'HDR HEIF 不支持当前的部分调整。请重置不支持的调整，或导出为 JPG。',
  noEngine: '已安装的引擎均无法显影此文件，文件中也没有全尺寸的内嵌 JPEG。',
  tooLarge: '图像过大，无法导出。文件本身没有问题。',
  notDrawn: '无法绘制图像。对这台电脑的 GPU 来说，它可能过大。文件本身没有问题。',
  unknownKind: '不支持此类图像。文件并未损坏。',
  damaged: '无法解码图像。文件可能已损坏或不完整。',
  unreadableEdit: '无法读取已保存的编辑。请在编辑器中重新编辑，或删除编辑设置。',
  cutOff: '窗口已停止工作，因此未导出。',
  diskFull: '磁盘空间已满。请腾出空间后重试。',
  noAccess: '没有访问权限。请检查文件夹的权限，或选择其他文件夹。',
  nameTooLong: '对于此文件夹，文件名过长。请缩短照片的文件名。',
  notFound: '找不到文件或文件夹。请检查所在的磁盘是否已连接。',
  diskFailed: '磁盘没有响应。请检查连接后重试。',
  inUse: '其他应用正在使用此文件。请关闭后重试。',
  libraryInUse: '其他应用正在使用图库，因此刚才的更改未保存。请关闭该应用后重试。',
  libraryDamaged:
    '图库已损坏，因此刚才的更改未保存。请退出应用，然后将图库的备份放回原处。手册中说明了其位置。',
};
