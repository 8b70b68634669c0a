// Writes media_core.proto: the few messages that a call needs, from the message types that are published with the media
// core, so that the numbers of the fields fit that version. In an empty folder, with a copy of this file:
//   npm install @livekit/rtc-ffi-bindings@VERSION && node make_messages.mjs > media_core.proto
// The build fetches the core of the version in that file's first line; its sums stand in cmake/media_core.cmake.
import { readFileSync } from 'node:fs';
import * as ffi from '@livekit/rtc-ffi-bindings';

const wanted = { // of these large unions, only these members
  FfiRequest: ['connect', 'disconnect', 'ready_for_room_event', 'publish_track', 'unpublish_track', 'local_track_mute',
    'create_audio_track', 'new_audio_source', 'new_platform_audio', 'create_video_track', 'new_video_source',
    'capture_video_frame', 'new_video_stream', 'update_remote_track_publication_dimension'],
  FfiEvent: ['connect', 'disconnect', 'publish_track', 'room_event', 'video_stream_event', 'panic'],
  RoomEvent: ['participant_connected', 'participant_disconnected', 'track_published', 'track_unpublished',
    'track_subscribed', 'track_unsubscribed', 'track_muted', 'track_unmuted', 'active_speakers_changed',
    'connection_quality_changed', 'local_track_republished', 'reconnecting', 'reconnected', 'disconnected',
    'data_packet_received', 'byte_stream_opened', 'text_stream_opened', 'data_track_published'],
  DataPacketReceived: ['user'],
};
wanted.FfiResponse = wanted.FfiRequest;
// A call has no use for these, and gives them back.
const unwanted = ['OwnedBuffer', 'OwnedByteStreamReader', 'OwnedTextStreamReader', 'OwnedRemoteDataTrack'];
const unused = ['e2ee', 'encryption', 'data_stream', 'frame_metadata_features', 'metadata', 'audio_filter_options',
  'rtc_config', 'attributes', 'permission', 'kind_details', 'audio_features'];
const scalars = { 1: 'double', 2: 'float', 3: 'int64', 4: 'uint64', 5: 'int32', 8: 'bool', 9: 'string', 12: 'bytes', 13: 'uint32' };

const shortName = (type) => type.typeName.replace('livekit.proto.', '').replaceAll('.', '_');
const todo = [ffi.FfiRequest, ffi.FfiResponse, ffi.FfiEvent];
const done = new Set();
const use = (type) => { if (!done.has(type.typeName)) todo.push(type); return shortName(type); };
const typeOf = (field) => field.kind === 'scalar' ? scalars[field.T] : use(field.T);

function writeField(field) {
  if (field.kind === 'map') {
    const value = field.V.kind === 'scalar' ? scalars[field.V.T] : use(field.V.T);
    return `map<${scalars[field.K]}, ${value}> ${field.name} = ${field.no};`;
  }
  // Never "required": a field that was forgotten would end the program, and the wire knows no difference.
  const rule = field.oneof ? '' : field.repeated ? 'repeated ' : 'optional ';
  return `${rule}${typeOf(field)} ${field.name} = ${field.no};`;
}

const { version } = JSON.parse(readFileSync('node_modules/@livekit/rtc-ffi-bindings/package.json'));
console.log(`// Messages of the media core ${version}, written by make_messages.mjs.`);
console.log('syntax = "proto2";\npackage livekit.proto;\noption optimize_for = LITE_RUNTIME;');
while (todo.length) {
  const type = todo.shift();
  if (done.has(type.typeName)) continue;
  done.add(type.typeName);
  const name = shortName(type);
  if (!type.fields) { // an enum
    const entries = type.values.map((value) => `  ${value.name} = ${value.no};`);
    console.log(`\nenum ${name} {\n${entries.join('\n')}\n}`);
    continue;
  }
  const isWanted = (field) => {
    if (unwanted.includes(name)) return field.name === 'handle';
    if (wanted[name] && field.oneof) return wanted[name].includes(field.name);
    return field.req || !unused.includes(field.name);
  };
  const fields = type.fields.list().filter(isWanted);
  const lines = fields.filter((field) => !field.oneof).map((field) => `  ${writeField(field)}`);
  for (const union of new Set(fields.map((field) => field.oneof).filter(Boolean))) {
    const members = fields.filter((field) => field.oneof === union).map((field) => `    ${writeField(field)}`);
    lines.push(`  oneof ${union.name} {\n${members.join('\n')}\n  }`);
  }
  console.log(`\nmessage ${name} {\n${lines.join('\n')}\n}`);
}
