import addressBook from '@fortawesome/fontawesome-free/svgs/solid/address-book.svg?raw';
import addressCard from '@fortawesome/fontawesome-free/svgs/solid/address-card.svg?raw';
import angleLeft from '@fortawesome/fontawesome-free/svgs/solid/angle-left.svg?raw';
import arrowDown from '@fortawesome/fontawesome-free/svgs/solid/arrow-down.svg?raw';
import arrowDownAZ from '@fortawesome/fontawesome-free/svgs/solid/arrow-down-a-z.svg?raw';
import arrowLeft from '@fortawesome/fontawesome-free/svgs/solid/arrow-left.svg?raw';
import arrowRight from '@fortawesome/fontawesome-free/svgs/solid/arrow-right.svg?raw';
import arrowRotateLeft from '@fortawesome/fontawesome-free/svgs/solid/arrow-rotate-left.svg?raw';
import arrowRotateRight from '@fortawesome/fontawesome-free/svgs/solid/arrow-rotate-right.svg?raw';
import arrowUp from '@fortawesome/fontawesome-free/svgs/solid/arrow-up.svg?raw';
import ban from '@fortawesome/fontawesome-free/svgs/solid/ban.svg?raw';
import bars from '@fortawesome/fontawesome-free/svgs/solid/bars.svg?raw';
import bell from '@fortawesome/fontawesome-free/svgs/solid/bell.svg?raw';
import bellSlash from '@fortawesome/fontawesome-free/svgs/solid/bell-slash.svg?raw';
import boxArchive from '@fortawesome/fontawesome-free/svgs/solid/box-archive.svg?raw';
import calendarDay from '@fortawesome/fontawesome-free/svgs/solid/calendar-day.svg?raw';
import camera from '@fortawesome/fontawesome-free/svgs/solid/camera.svg?raw';
import caretDown from '@fortawesome/fontawesome-free/svgs/solid/caret-down.svg?raw';
import caretUp from '@fortawesome/fontawesome-free/svgs/solid/caret-up.svg?raw';
import check from '@fortawesome/fontawesome-free/svgs/solid/check.svg?raw';
import chevronDown from '@fortawesome/fontawesome-free/svgs/solid/chevron-down.svg?raw';
import chevronLeft from '@fortawesome/fontawesome-free/svgs/solid/chevron-left.svg?raw';
import chevronRight from '@fortawesome/fontawesome-free/svgs/solid/chevron-right.svg?raw';
import chevronUp from '@fortawesome/fontawesome-free/svgs/solid/chevron-up.svg?raw';
import circle from '@fortawesome/fontawesome-free/svgs/solid/circle.svg?raw';
import circleHalfStroke from '@fortawesome/fontawesome-free/svgs/solid/circle-half-stroke.svg?raw';
import circleInfo from '@fortawesome/fontawesome-free/svgs/solid/circle-info.svg?raw';
import circleMinus from '@fortawesome/fontawesome-free/svgs/solid/circle-minus.svg?raw';
import clock from '@fortawesome/fontawesome-free/svgs/solid/clock.svg?raw';
import copy from '@fortawesome/fontawesome-free/svgs/solid/copy.svg?raw';
import copyright from '@fortawesome/fontawesome-free/svgs/solid/copyright.svg?raw';
import diamond from '@fortawesome/fontawesome-free/svgs/solid/diamond.svg?raw';
import download from '@fortawesome/fontawesome-free/svgs/solid/download.svg?raw';
import ellipsis from '@fortawesome/fontawesome-free/svgs/solid/ellipsis.svg?raw';
import envelope from '@fortawesome/fontawesome-free/svgs/solid/envelope.svg?raw';
import envelopeOpen from '@fortawesome/fontawesome-free/svgs/solid/envelope-open.svg?raw';
import eraser from '@fortawesome/fontawesome-free/svgs/solid/eraser.svg?raw';
import exclamation from '@fortawesome/fontawesome-free/svgs/solid/exclamation.svg?raw';
import eye from '@fortawesome/fontawesome-free/svgs/solid/eye.svg?raw';
import eyeSlash from '@fortawesome/fontawesome-free/svgs/solid/eye-slash.svg?raw';
import fileLines from '@fortawesome/fontawesome-free/svgs/solid/file-lines.svg?raw';
import fileMedical from '@fortawesome/fontawesome-free/svgs/solid/file-medical.svg?raw';
import filter from '@fortawesome/fontawesome-free/svgs/solid/filter.svg?raw';
import fingerprint from '@fortawesome/fontawesome-free/svgs/solid/fingerprint.svg?raw';
import flag from '@fortawesome/fontawesome-free/svgs/solid/flag.svg?raw';
import flask from '@fortawesome/fontawesome-free/svgs/solid/flask.svg?raw';
import floppyDisk from '@fortawesome/fontawesome-free/svgs/solid/floppy-disk.svg?raw';
import gear from '@fortawesome/fontawesome-free/svgs/solid/gear.svg?raw';
import gripVertical from '@fortawesome/fontawesome-free/svgs/solid/grip-vertical.svg?raw';
import handPointLeft from '@fortawesome/fontawesome-free/svgs/solid/hand-point-left.svg?raw';
import handPointRight from '@fortawesome/fontawesome-free/svgs/solid/hand-point-right.svg?raw';
import handPointer from '@fortawesome/fontawesome-free/svgs/solid/hand-pointer.svg?raw';
import heartPulse from '@fortawesome/fontawesome-free/svgs/solid/heart-pulse.svg?raw';
import hospital from '@fortawesome/fontawesome-free/svgs/solid/hospital.svg?raw';
import images from '@fortawesome/fontawesome-free/svgs/solid/images.svg?raw';
import inbox from '@fortawesome/fontawesome-free/svgs/solid/inbox.svg?raw';
import key from '@fortawesome/fontawesome-free/svgs/solid/key.svg?raw';
import list from '@fortawesome/fontawesome-free/svgs/solid/list.svg?raw';
import listCheck from '@fortawesome/fontawesome-free/svgs/solid/list-check.svg?raw';
import lock from '@fortawesome/fontawesome-free/svgs/solid/lock.svg?raw';
import magnifyingGlass from '@fortawesome/fontawesome-free/svgs/solid/magnifying-glass.svg?raw';
import microphone from '@fortawesome/fontawesome-free/svgs/solid/microphone.svg?raw';
import moon from '@fortawesome/fontawesome-free/svgs/solid/moon.svg?raw';
import pager from '@fortawesome/fontawesome-free/svgs/solid/pager.svg?raw';
import paperPlane from '@fortawesome/fontawesome-free/svgs/solid/paper-plane.svg?raw';
import pen from '@fortawesome/fontawesome-free/svgs/solid/pen.svg?raw';
import penToSquare from '@fortawesome/fontawesome-free/svgs/solid/pen-to-square.svg?raw';
import pencil from '@fortawesome/fontawesome-free/svgs/solid/pencil.svg?raw';
import phone from '@fortawesome/fontawesome-free/svgs/solid/phone.svg?raw';
import play from '@fortawesome/fontawesome-free/svgs/solid/play.svg?raw';
import plus from '@fortawesome/fontawesome-free/svgs/solid/plus.svg?raw';
import powerOff from '@fortawesome/fontawesome-free/svgs/solid/power-off.svg?raw';
import print from '@fortawesome/fontawesome-free/svgs/solid/print.svg?raw';
import reply from '@fortawesome/fontawesome-free/svgs/solid/reply.svg?raw';
import rightFromBracket from '@fortawesome/fontawesome-free/svgs/solid/right-from-bracket.svg?raw';
import rightLeft from '@fortawesome/fontawesome-free/svgs/solid/right-left.svg?raw';
import share from '@fortawesome/fontawesome-free/svgs/solid/share.svg?raw';
import shieldHalved from '@fortawesome/fontawesome-free/svgs/solid/shield-halved.svg?raw';
import squareCheck from '@fortawesome/fontawesome-free/svgs/solid/square-check.svg?raw';
import trash from '@fortawesome/fontawesome-free/svgs/solid/trash-can.svg?raw';
import triangleExclamation from '@fortawesome/fontawesome-free/svgs/solid/triangle-exclamation.svg?raw';
import upRightFromSquare from '@fortawesome/fontawesome-free/svgs/solid/up-right-from-square.svg?raw';
import user from '@fortawesome/fontawesome-free/svgs/solid/user.svg?raw';
import userMinus from '@fortawesome/fontawesome-free/svgs/solid/user-minus.svg?raw';
import userPlus from '@fortawesome/fontawesome-free/svgs/solid/user-plus.svg?raw';
import userSlash from '@fortawesome/fontawesome-free/svgs/solid/user-slash.svg?raw';
import users from '@fortawesome/fontawesome-free/svgs/solid/users.svg?raw';
import video from '@fortawesome/fontawesome-free/svgs/solid/video.svg?raw';
import xmark from '@fortawesome/fontawesome-free/svgs/solid/xmark.svg?raw';
import { addIcons } from '../ui';
import sun from './sun.svg?raw';

// Every picture that the app and its screens show, by the name in `<ui-icon name="…">`.
addIcons({
  abnormal: diamond,
  about: circleInfo,
  acuity: heartPulse,
  'add-patient': userPlus,
  'address-card': addressCard,
  'angle-left': angleLeft,
  'arrow-right': arrowRight,
  'arrow-up': arrowUp,
  ascending: caretUp,
  available: circle,
  away: clock,
  back: arrowLeft,
  bell,
  biometrics: fingerprint,
  busy: circleMinus,
  calendar: calendarDay,
  camera,
  'caret-down': caretDown,
  'caret-up': caretUp,
  check,
  circle,
  clock,
  contacts: addressBook,
  copy,
  corrected: copyright,
  critical: triangleExclamation,
  delete: xmark,
  descending: caretDown,
  dismiss: boxArchive,
  'do-not-disturb': bellSlash,
  dot: circle,
  down: chevronDown,
  edit: pen,
  exclamation,
  eye,
  'eye-slash': eyeSlash,
  filter,
  flag,
  forbidden: ban,
  forward: share,
  gear,
  grip: gripVertical,
  hand: handPointer,
  'hand-left': handPointLeft,
  'hand-over': rightLeft,
  'hand-right': handPointRight,
  hospital,
  images,
  inbox,
  information: circleInfo,
  key,
  laboratory: flask,
  leave: rightFromBracket,
  letters: arrowDownAZ,
  list,
  lock,
  locked: lock,
  mail: envelope,
  low: arrowDown,
  menu: bars,
  microphone,
  moon,
  more: ellipsis,
  'multi-factor': shieldHalved,
  muted: bellSlash,
  next: chevronRight,
  nobody: userSlash,
  note: fileLines,
  offline: powerOff,
  open: upRightFromSquare,
  pager,
  pencil,
  person: user,
  phone,
  play,
  plus,
  power: powerOff,
  print,
  previous: chevronLeft,
  quickview: fileMedical,
  read: envelopeOpen,
  refresh: arrowRotateRight,
  remove: userMinus,
  reply,
  reset: eraser,
  restore: arrowRotateLeft,
  save: floppyDisk,
  search: magnifyingGlass,
  select: squareCheck,
  send: paperPlane,
  sign: penToSquare,
  sun,
  tasks: listCheck,
  team: users,
  'ticked-box': squareCheck,
  unset: circleHalfStroke,
  trash,
  up: chevronUp,
  video,
  update: download,
  user,
});
