"""Other people's WebSocket and MessagePack, for IndependentPeerTests.

peer.py centre                  a centre on a loopback port: it confirms one room and sends it three frames
peer.py player ADDRESS TOKEN    joins the only room of a centre and says something in it
"""
import asyncio
import sys

import msgpack
import websockets

OPEN, AUTH, CREATE, JOIN, JOIN_ANSWER, CHANGE, DISCOVERY, FRAME = 0, 6, 0x40, 0x41, 0x42, 0x45, 0x47, 0x48
CHAT = 4


def frame(code, body):
    head, length = [code * 2], len(body)
    while length:
        head.append(length % 128 + (128 if length >= 128 else 0))
        length //= 128
    return bytes(head) + body


async def receive(socket, code):
    """The body of the next frame with this code."""
    while True:
        message = await socket.recv()
        if message[0] == code * 2:
            digits = next((at for at in range(1, len(message)) if message[at] < 128), 0)
            return message[digits + 1:]


async def serve(socket):
    await receive(socket, OPEN)
    await socket.send(frame(OPEN, b"session"))
    _, message = msgpack.unpackb(await receive(socket, CREATE))
    data, _, creator, _ = msgpack.unpackb(message)
    print("created", creator, msgpack.unpackb(data), flush=True)
    await socket.send(frame(CREATE, msgpack.packb([b"room", True, "", 0])))
    for index in (0, 300, 2**40):
        whole = frame(FRAME, msgpack.packb([index, bytes(60000)]))
        # In fragments, and behind a ping of the WebSocket protocol.
        await (await socket.ping())
        await socket.send([whole[:1], whole[1:9], whole[9:]])
    await socket.wait_closed()


async def centre():
    async with websockets.serve(serve, "127.0.0.1", 0) as server:
        print("port", server.sockets[0].getsockname()[1], flush=True)
        await asyncio.Future()


async def player(address, token):
    async with websockets.connect(f"ws://{address}/vorlan.socket") as socket:
        async def send(code, data, client_id="", sub_type=0):
            await socket.send(frame(code, msgpack.packb([1, msgpack.packb([data, False, client_id, sub_type])])))

        await socket.send(frame(OPEN, b""))
        await socket.send(frame(AUTH, b"\x04" + token.encode()))
        await send(DISCOVERY, b"")
        [[room]] = msgpack.unpackb(msgpack.unpackb(await receive(socket, DISCOVERY))[0])
        print("listed", room[1:], flush=True)
        await send(JOIN, b"{}", client_id=room[0])
        await receive(socket, JOIN_ANSWER)
        await send(CHANGE, msgpack.packb("你好"), sub_type=CHAT)
        await asyncio.Future()


asyncio.run(centre() if sys.argv[1] == "centre" else player(*sys.argv[2:]))
