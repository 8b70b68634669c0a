// The sample service's media server: LiveKit's signalling and media forwarding for a few clients on this machine.
// It takes tokens that are signed with ROOM_SECRET, prints its port when it listens, and ends when its input is closed.
// POST /IDENTITY with a SignalResponse in JSON sends it to that client, whose sid is "PA_IDENTITY".
import { createServer } from 'node:http';
import { createHmac, randomBytes } from 'node:crypto';
import { WebSocketServer } from 'ws';
import * as lk from '@livekit/protocol';
import { MediaStream, MediaStreamTrack, RTCPeerConnection, RtpPacket, useOPUS, useSdesMid, useSdesRTPStreamId,
  useVP8 } from 'werift';

const secret = process.env.ROOM_SECRET;
const rooms = new Map(); // room name -> Map of identity -> Client
const qualities = { '': 0, q: lk.VideoQuality.LOW, h: lk.VideoQuality.MEDIUM, f: lk.VideoQuality.HIGH }; // by layer
const newTrackSid = () => `TR_${randomBytes(6).toString('hex')}`;

function readToken(request) {
  const token = request.headers.authorization?.replace('Bearer ', '')
    ?? new URL(request.url, 'ws://room').searchParams.get('access_token') ?? '';
  const [head, body, signature] = token.split('.');
  if (createHmac('sha256', secret).update(`${head}.${body}`).digest('base64url') !== signature) return null;
  const claims = JSON.parse(Buffer.from(body, 'base64url'));
  return claims.exp * 1000 > Date.now() && claims.video?.roomJoin ? claims : null;
}

// Without transport-wide congestion control: werift's reports of it make the clients stop their best video layer.
const newPeer = () => new RTCPeerConnection({
  iceServers: [], iceUseIpv6: false, iceAdditionalHostAddresses: ['127.0.0.1'],
  codecs: { audio: [useOPUS()], video: [useVP8()] },
  headerExtensions: { audio: [useSdesMid()], video: [useSdesMid(), useSdesRTPStreamId()] },
});

class Client {
  constructor(socket, claims, isAdaptive) {
    this.socket = socket;
    this.startQuality = isAdaptive ? lk.VideoQuality.LOW : lk.VideoQuality.HIGH;
    this.identity = claims.sub;
    this.sid = `PA_${this.identity}`;
    this.name = claims.name ?? '';
    this.joinedAt = BigInt(Math.floor(Date.now() / 1000));
    this.tracks = new Map(); // track sid -> { cid, info, receiver, forwards: Map of Client -> { quality, send } }
    this.room = rooms.get(claims.video.room) ?? new Map();
    rooms.set(claims.video.room, this.room);
    this.roomName = claims.video.room;
    this.up = newPeer(); // the client offers: its microphone and camera
    this.down = newPeer(); // the room offers: the others' tracks
  }

  get others() { return [...this.room.values()].filter((client) => client !== this); }

  get info() {
    return new lk.ParticipantInfo({
      sid: this.sid, identity: this.identity, name: this.name, joinedAt: this.joinedAt, isPublisher: true,
      state: this.whyGone ? lk.ParticipantInfo_State.DISCONNECTED : lk.ParticipantInfo_State.ACTIVE,
      disconnectReason: this.whyGone,
      tracks: [...this.tracks.values()].map((track) => track.info),
      permission: { canSubscribe: true, canPublish: true, canPublishData: true },
    });
  }

  send(kind, value) {
    this.socket.send(new lk.SignalResponse({ message: { case: kind, value } }).toBinary());
  }

  tellOthers() {
    for (const other of this.others) other.send('update', { participants: [this.info] });
  }

  join() {
    const reason = lk.DisconnectReason.DUPLICATE_IDENTITY;
    this.room.get(this.identity)?.send('leave', { reason, action: lk.LeaveRequest_Action.DISCONNECT });
    this.room.get(this.identity)?.leave(reason);
    this.room.set(this.identity, this);
    this.send('join', {
      room: { sid: `RM_${this.roomName}`, name: this.roomName }, participant: this.info,
      otherParticipants: this.others.map((other) => other.info),
      serverInfo: { edition: lk.ServerInfo_Edition.Standard, version: '1.9.0', protocol: 16 }, serverVersion: '1.9.0',
      subscriberPrimary: true, pingInterval: 5, pingTimeout: 15,
    });
    this.tellOthers();
    this.down.createDataChannel('_reliable');
    this.down.createDataChannel('_lossy', { ordered: false, maxRetransmits: 0 });
    this.offer();
    for (const other of this.others) for (const track of other.tracks.values()) this.subscribe(other, track);
  }

  leave(reason) {
    if (this.whyGone) return;
    this.whyGone = reason;
    this.tellOthers();
    this.room.delete(this.identity);
    for (const other of this.others) for (const track of other.tracks.values()) track.forwards.delete(this);
    this.up.close();
    this.down.close();
    this.socket.close();
  }

  // Ties the media sections of the client's offer to the tracks that its AddTrack requests announced.
  receive() {
    for (const { receiver } of this.up.getTransceivers()) {
      const track = [...this.tracks.values()].find(({ cid }) => cid === receiver.remoteTrackId);
      if (!track || track.receiver) continue;
      track.receiver = receiver;
      for (const media of receiver.tracks) // one, or one per simulcast layer
        media.onReceiveRtp.subscribe((packet) => track.forwards.forEach(({ send }) => send(packet, media.rid ?? '')));
    }
  }

  // Sends another client's track down to this one: of a simulcast track, the best layer up to the wanted quality.
  subscribe(from, track) {
    const media = new MediaStreamTrack({ kind: track.info.type === lk.TrackType.AUDIO ? 'audio' : 'video' });
    const stream = new MediaStream({ id: `${from.sid}|${track.info.sid}` }); // the client finds the track by this id
    const { sender } = this.down.addTransceiver(media, { direction: 'sendonly', streams: [stream] });
    const forward = { quality: this.startQuality };
    const rank = (rid) => (qualities[rid] <= forward.quality ? qualities[rid] : -qualities[rid]);
    let layer, ssrc, askedAt = 0;
    forward.send = (packet, rid) => {
      const { header, payload } = packet;
      const vp8 = media.kind === 'video' && readVp8(payload);
      const isBetter = layer === undefined || rank(rid) > rank(layer);
      if (isBetter && (!vp8 || vp8.startsKeyFrame)) {
        if (layer !== undefined) // go on one packet and 40 ms after the other layer
          sender.replaceRTP({ sequenceNumber: header.sequenceNumber - 1, timestamp: header.timestamp - 3600 });
        layer = rid;
      } else if (isBetter && Date.now() > askedAt + 500) {
        askedAt = Date.now();
        track.receiver.sendRtcpPLI(header.ssrc); // asks for a key frame
      }
      if (rid !== layer) return;
      ssrc = header.ssrc;
      const copy = RtpPacket.deSerialize(packet.serialize());
      copy.header.extensions = []; // the publisher's ids mean something else on this connection
      if (vp8) // without the frame numbers, which jump when the layer changes
        copy.payload = Buffer.concat([Buffer.from([payload[0] & 0x7f]), payload.subarray(vp8.size)]);
      sender.sendRtp(copy);
    };
    sender.onPictureLossIndication.subscribe(() => ssrc && track.receiver.sendRtcpPLI(ssrc));
    track.forwards.set(this, forward);
    this.offer();
  }

  async offer() {
    if (this.down.signalingState !== 'stable' || this.offering) return void (this.offerAgain = true);
    this.offering = true;
    await this.down.setLocalDescription(await this.down.createOffer());
    this.offering = false;
    this.send('offer', { type: 'offer', sdp: this.down.localDescription.sdp });
  }

  async handle({ case: kind, value }) {
    if (kind === 'pingReq')
      this.send('pongResp', { lastPingTimestamp: value.timestamp, timestamp: BigInt(Date.now()) });
    if (kind === 'leave') this.leave(lk.DisconnectReason.CLIENT_INITIATED);
    if (kind === 'offer') {
      await this.up.setRemoteDescription({ type: 'offer', sdp: value.sdp });
      await this.up.setLocalDescription(await this.up.createAnswer());
      this.receive();
      this.send('answer', { type: 'answer', sdp: this.up.localDescription.sdp });
    }
    if (kind === 'answer') {
      await this.down.setRemoteDescription({ type: 'answer', sdp: value.sdp });
      if (this.offerAgain) { this.offerAgain = false; await this.offer(); }
    }
    if (kind === 'trickle') {
      const peer = value.target === lk.SignalTarget.PUBLISHER ? this.up : this.down;
      await peer.addIceCandidate(JSON.parse(value.candidateInit));
    }
    if (kind === 'addTrack') {
      const info = new lk.TrackInfo({
        sid: newTrackSid(), type: value.type, name: value.name, muted: value.muted, width: value.width,
        height: value.height, source: value.source, layers: value.layers, simulcast: value.layers.length > 1,
        mimeType: value.type === lk.TrackType.AUDIO ? 'audio/opus' : 'video/vp8',
      });
      const track = { cid: value.cid, info, forwards: new Map() };
      this.tracks.set(info.sid, track);
      this.send('trackPublished', { cid: value.cid, track: info });
      this.tellOthers();
      for (const other of this.others) other.subscribe(this, track);
    }
    if (kind === 'trackSetting') { // how large the picture is shown
      for (const sid of value.trackSids) {
        const track = this.others.map((other) => other.tracks.get(sid)).find(Boolean);
        const enough = track?.info.layers.filter((layer) => layer.width >= value.width).map((layer) => layer.quality);
        const quality = value.width ? Math.min(lk.VideoQuality.HIGH, ...(enough ?? [])) : value.quality;
        if (track) track.forwards.get(this).quality = quality;
      }
    }
    if (kind === 'mute') {
      this.tracks.get(value.sid).info.muted = value.muted;
      this.tellOthers();
    }
  }
}

// VP8 in RTP (RFC 7741): a descriptor of `size` bytes, then the frame's data.
function readVp8(payload) {
  const more = payload[0] & 0x80 ? payload[1] : 0;
  let size = payload[0] & 0x80 ? 2 : 1;
  if (more & 0x80) size += payload[2] & 0x80 ? 2 : 1;
  if (more & 0x40) size += 1;
  if (more & 0x30) size += 1;
  return { size, startsKeyFrame: (payload[0] & 0x17) === 0x10 && !(payload[size] & 1) };
}

const server = createServer(async (request, response) => {
  if (request.method === 'POST') {
    const message = lk.SignalResponse.fromJsonString(Buffer.concat(await request.toArray()).toString());
    const client = [...rooms.values()].map((room) => room.get(request.url.slice(1))).find(Boolean);
    client?.socket.send(message.toBinary());
    return response.writeHead(client ? 204 : 404).end();
  }
  const isGood = readToken(request); // GET /rtc/validate: why a join was refused
  response.writeHead(isGood ? 200 : 401).end(isGood ? 'success' : 'invalid token');
});
const sockets = new WebSocketServer({ noServer: true });
server.on('upgrade', (request, socket, head) => {
  const { pathname, searchParams } = new URL(request.url, 'ws://room');
  const refuse = (status) => socket.end(`HTTP/1.1 ${status}\r\nContent-Length: 0\r\n\r\n`);
  // No single connection for both directions (/rtc/v1), and no resuming: the clients then do it the long way.
  if (pathname !== '/rtc' || searchParams.has('reconnect')) return refuse('404 Not Found');
  const claims = readToken(request);
  if (!claims) return refuse('401 Unauthorized');
  sockets.handleUpgrade(request, socket, head, (webSocket) => {
    const client = new Client(webSocket, claims, searchParams.get('adaptive_stream') === '1');
    let turn = Promise.resolve();
    webSocket.on('message', (data) => {
      const { message } = lk.SignalRequest.fromBinary(data);
      turn = turn.then(() => client.handle(message)).catch((error) => console.error(client.identity, error));
    });
    // Who says no goodbye may be connecting anew.
    webSocket.on('close', () => setTimeout(() => client.leave(lk.DisconnectReason.SIGNAL_CLOSE), 10_000));
    client.join();
  });
});
server.listen(0, '127.0.0.1', () => console.log(server.address().port));
process.stdin.on('end', () => process.exit()).resume();
// Packets that are still on their way to somebody who has left fail; the others go on.
process.on('unhandledRejection', (error) => console.error(error));
